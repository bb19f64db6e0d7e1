/*
 * Offers a button for each attribute that is chosen from a list, and a dialog that takes one new
 * choice for it. A new size or colour goes to the shared attributes, any other choice to the form
 * alone through the callback. In both cases the name is first compared with those already known.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import type { AttributeField } from "../../../../shared/catalogue/businessTypes";
import { showToast } from "../../../core/showToast";
import { Button, useAction } from "../../../kit";
import { useAttributes } from "../../provider/attributes";
import { ProductOptionDialog } from "../ProductOptionDialog";

const FIRST_SHADE = "#64748b";

interface Props {
  /** The attributes that are chosen from lists. */
  fields: readonly AttributeField[];
  /** Choices that only this form has. */
  choices: ReadonlyMap<string, readonly string[]>;
  onAddChoice(key: string, name: string): void;
}

/** New sizes, colours and other choices for the rows. */
export function VariantOptionAdders({ fields, choices, onAddChoice }: Props) {
  const { sizes, colors, addSize, addColor } = useAttributes();
  const [opened, open] = useState<AttributeField>();
  // One name per attribute, so that a half-typed size survives closing the dialog and doesn't turn
  // up under colour.
  const [names, setNames] = useState<Readonly<Record<string, string>>>({});
  const [shade, setShade] = useState(FIRST_SHADE);
  const action = useAction("The new option could not be saved.", showToast.error);

  const add = ({ key, label }: AttributeField) =>
    action.run(async () => {
      const name = names[key]?.trim() ?? "";
      // Sizes and colours are compared with the shared lists, other attributes with the choices
      // handed in; an attribute without any has nothing to clash with.
      const known = { size: sizes, color: colors.map((color) => color.name) }[key] ?? choices.get(key) ?? [];
      // Capitals don't make a new choice: "red" is refused where "Red" exists. The dialog stays
      // open with the name in it, ready to be corrected.
      if (known.some((other) => other.toLowerCase() === name.toLowerCase())) {
        showToast.warning(`${label} already exists. Select it from the list.`);
        return;
      }
      // Awaited before anything is cleared: if saving fails, the lines below are skipped, and the
      // name and the dialog remain.
      if (key === "color") await addColor({ name, hex: shade });
      else if (key === "size") await addSize(name);
      else onAddChoice(key, name);
      if (key === "color" || key === "size") showToast.success(`${label} added to Settings`);
      setNames({ ...names, [key]: "" });
      open(undefined);
    });

  return (
    <details>
      <summary className="w-fit text-sm text-accent">Add a new attribute option</summary>
      <div className="mt-2 flex flex-wrap gap-2">
        {fields.map((field) => (
          <Button key={field.key} size="sm" icon={Plus} onClick={() => open(field)}>
            {`Add ${field.label}`}
          </Button>
        ))}
      </div>
      {opened && (
        <ProductOptionDialog
          open
          onOpenChange={() => open(undefined)}
          label={opened.label}
          name={names[opened.key] ?? ""}
          onNameChange={(name) => setNames({ ...names, [opened.key]: name })}
          onAdd={() => add(opened)}
          busy={action.busy}
          shade={opened.key === "color" ? shade : undefined}
          onShadeChange={setShade}
        />
      )}
    </details>
  );
}
