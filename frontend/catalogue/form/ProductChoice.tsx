/*
 * Draws a labelled search box over one list of names and, where the caller can store new ones, a
 * way to add a name without leaving the form. What is typed for a new name is kept here and shared
 * by the search box, the link beside the label and the dialog, so that they all work on the same
 * entry. Choosing goes straight to onChange; adding goes through the dialog to add, which stores
 * the name first and chooses it after.
 */
import { Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { showToast } from "../../core/showToast";
import { Button, Field, nameOptions, SearchSelect, useAction } from "../../kit";
import { ProductOptionDialog } from "./ProductOptionDialog";

interface Props {
  label: string;
  value: string;
  names: readonly string[];
  onChange(name: string): void;
  /** Stores a new choice. Without it nothing can be added here. */
  onAdd?(name: string): Promise<void>;
  /** The entry that chooses nothing. */
  empty?: string;
  required?: boolean;
  /** What the form calls the box when something is wrong with it. */
  name?: string;
}

/** What older shops call the choice of none. */
const DEFAULTS: readonly string[] = ["Free Size", "No Color"];

/** A choice from one of the shop's option lists, which can grow on the spot. */
export function ProductChoice({
  label,
  value,
  names,
  onChange,
  onAdd,
  empty = `Select ${label.toLowerCase()}`,
  required,
  name,
}: Props) {
  const [isAdding, setAdding] = useState(false);
  const [typed, setTyped] = useState("");
  const action = useAction(`${label} could not be saved.`, showToast.error);
  // Only the shown label turns into "Default". The value stays "Free Size" or "No Color", so
  // products keep the name that is in the list.
  const options = useMemo(
    () =>
      nameOptions(names, empty, value).map((option) =>
        DEFAULTS.includes(option.value) ? { ...option, label: "Default" } : option,
      ),
    [names, empty, value],
  );

  const add = () =>
    action.run(async () => {
      const wanted = typed.trim();
      // A name that is already listed, once both are normalized, is chosen in its listed spelling
      // and isn't stored a second time.
      const known = names.find((other) => normalizeSearch(other) === normalizeSearch(wanted));
      // If storing fails, the steps below don't run: the form keeps its old choice, and the dialog
      // stays open with the typed name.
      if (!known) await onAdd?.(wanted);
      onChange(known ?? wanted);
      setTyped("");
      setAdding(false);
    });

  return (
    <div className="relative min-w-0">
      <Field label={label} required={required}>
        {(wiring) => (
          <SearchSelect
            {...wiring}
            name={name}
            aria-required={required}
            value={value}
            options={options}
            placeholder={empty}
            onChange={onChange}
            onAdd={
              onAdd &&
              ((name) => {
                // What was typed into the search box becomes the dialog's first name, so it
                // needn't be typed again.
                setTyped(name);
                setAdding(true);
              })
            }
          />
        )}
      </Field>
      {onAdd && (
        <>
          <Button
            variant="link"
            icon={Plus}
            tabIndex={-1}
            aria-label={`Add ${label}`}
            className="absolute top-0 right-0 text-sm"
            onClick={() => setAdding(!isAdding)}
          >
            New
          </Button>
          <ProductOptionDialog
            open={isAdding}
            onOpenChange={setAdding}
            label={label}
            name={typed}
            onNameChange={setTyped}
            onAdd={add}
            busy={action.busy}
          />
        </>
      )}
    </div>
  );
}
