/*
 * Lets the form choose a department from the shop's list and opens a small panel, for those who
 * may edit products, that renames or deletes the chosen one. The list comes from the attributes
 * provider, while the chosen name belongs to the form and changes through onChange. Renaming and
 * deleting both change the shop's list first, then hand the form the new or empty name, and close
 * the panel last. A refusal or failure on the way leaves the choice and the panel as they are.
 */
import { useState } from "react";
import { renameDepartment } from "../../../shared/events/optionLists";
import type { FeatureAction } from "../../../shared/people/roles";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { Button, TextField, useAction } from "../../kit";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";
import { ProductChoice } from "./ProductChoice";

interface Props {
  value: string;
  onChange(department: string): void;
}

/** The product's department, with a way to rename or remove the chosen one for the whole shop. */
export function ProductDepartment({ value, onChange }: Props) {
  const { canFeature } = useAuth();
  const { departments, addDepartment } = useAttributes();
  // Stays set when another department is chosen: the panel remains open, and its key makes it
  // start anew with that department.
  const [isManaging, setManaging] = useState(false);
  return (
    <div className="min-w-0">
      <ProductChoice
        label="Department"
        value={value}
        names={departments}
        onChange={onChange}
        onAdd={canFeature("Products", "create") ? addDepartment : undefined}
      />
      {value && canFeature("Products", "edit") && (
        <Button variant="link" tabIndex={-1} className="mt-1 text-sm" onClick={() => setManaging(!isManaging)}>
          Manage selected department
        </Button>
      )}
      {value && isManaging && (
        <ManagedDepartment key={value} department={value} onChange={onChange} onClose={() => setManaging(false)} />
      )}
    </div>
  );
}

interface ManagedProps {
  department: string;
  onChange(department: string): void;
  onClose(): void;
}

function ManagedDepartment({ department, onChange, onClose }: ManagedProps) {
  const { isShared, canFeature } = useAuth();
  const { departments, removeDepartment } = useAttributes();
  const { productList } = useProducts();
  // Takes the department only as its first value. Without the key given by the parent, the field
  // would go on showing the name of the department chosen before.
  const [name, setName] = useState(department);
  const renaming = useAction("Department could not be renamed.", showToast.error);
  const deleting = useAction("Department could not be deleted.", showToast.error);
  // True only when each of the named actions is granted: the rename button asks for three, the
  // delete button for one.
  const may = (...actions: FeatureAction<"Products">[]) => actions.every((action) => canFeature("Products", action));

  const rename = () =>
    renaming.run(async () => {
      const next = name.trim();
      // A blank name ends quietly, with the panel still open.
      if (!next) return;
      // The department itself is left out, so that its capitals alone can be changed: "shirts" may
      // become "Shirts", unless another entry is already spelled that way in any capitals.
      const others = departments.filter((other) => other !== department);
      if (others.some((other) => other.toLowerCase() === next.toLowerCase())) {
        throw new Refusal("Department already exists");
      }
      // Awaited before the form hears of it, so that the product isn't given a name that the shop
      // failed to take over.
      await performEvent(renameDepartment, { from: department, to: next, defaults: departments });
      onChange(next);
      onClose();
    });

  const remove = () =>
    deleting.run(async () => {
      // Deleted products don't hold a department back. The names are compared exactly, capitals
      // included.
      if (productList.some(({ deletedAt, attributes }) => !deletedAt && attributes?.department === department)) {
        throw new Refusal("This department is in use. Move its products to another department first.");
      }
      await removeDepartment(department);
      // The product on the form may have this department chosen without being saved yet. The check
      // above looks at saved products and can't see that, so the choice is cleared here.
      onChange("");
      onClose();
    });

  return (
    <div className="mt-2 grid gap-2 rounded-lg border border-border p-2.5">
      <TextField label="Rename department" hideLabel maxLength={100} value={name} onChange={setName} />
      <div className="flex flex-wrap gap-2">
        {/* The products of a shop server are renamed there alone. */}
        {!isShared && may("create", "edit", "delete") && (
          <Button
            size="sm"
            title="Requires product create, edit and delete permissions"
            busy={renaming.busy}
            onClick={rename}
          >
            Rename
          </Button>
        )}
        {may("delete") && (
          <Button size="sm" busy={deleting.busy} onClick={remove}>
            Delete department
          </Button>
        )}
        <Button size="sm" onClick={onClose}>
          Cancel
        </Button>
      </div>
      <p className="text-sm text-muted">Used departments must be reassigned before deletion.</p>
    </div>
  );
}
