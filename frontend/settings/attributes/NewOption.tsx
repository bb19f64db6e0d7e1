import { Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { Button, IconInput } from "../../kit";
import { ColorPicker } from "./ColorPicker";

const EMPTY = { name: "", hex: "#3b82f6" };

interface Props {
  /** What is added, such as "Brand". */
  itemType: string;
  placeholder: string;
  addLabel?: string;
  hasHex?: boolean;
  canAdd?(name: string): boolean;
  /** Answers whether it was stored. */
  onAdd(name: string, hex: string): Promise<boolean>;
  onDirtyChange?(isDirty: boolean): void;
}

/** The field for another entry of an option list. */
export function NewOption({ itemType, placeholder, addLabel = "Add", hasHex, canAdd, onAdd, onDirtyChange }: Props) {
  const [typed, setTyped] = useState(EMPTY);
  const name = typed.name.trim();
  const isDirty = name !== "";
  const isRefused = canAdd !== undefined && !(isDirty && canAdd(name));
  useEffect(() => onDirtyChange?.(isDirty), [onDirtyChange, isDirty]);

  const add = async () => {
    if (!isDirty || isRefused) return;
    setTyped(EMPTY);
    // What could not be stored comes back, unless the next one is being typed.
    if (!(await onAdd(name, typed.hex))) setTyped((next) => (next.name ? next : typed));
  };
  return (
    <div className="flex items-center gap-2">
      <IconInput
        aria-label={`New ${itemType.toLowerCase()}`}
        placeholder={placeholder}
        value={typed.name}
        onChange={(event) => setTyped({ ...typed, name: event.currentTarget.value })}
        onKeyDown={(event) => event.key === "Enter" && !hasHex && add()}
      />
      {hasHex && (
        <ColorPicker label="New color shade" value={typed.hex} onChange={(hex) => setTyped({ ...typed, hex })} />
      )}
      <Button icon={Plus} disabled={isRefused} onClick={add}>
        {addLabel}
      </Button>
    </div>
  );
}
