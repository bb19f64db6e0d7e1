import { Check, Pencil, Tags, Trash2, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useState } from "react";
import { optionName } from "../../../shared/catalogue/businessTypes";
import { Badge, ConfirmDeleteDialog, classes, EmptyState, IconButton, IconInput } from "../../kit";
import { ColorPicker } from "./ColorPicker";
import type { Option } from "./optionEdits";

interface Props {
  /** What one entry is, such as "Brand". */
  itemType: string;
  options: readonly Option[];
  /** The names that products carry: they can't be deleted. */
  used: ReadonlySet<string>;
  /** They can't be renamed either. */
  keepsUsedNames?: boolean;
  /** Asked before an entry is touched. */
  mayChange?(): boolean;
  /** False when the name can't be taken; it stays in its field. Without this the entries are short and have no other name. */
  onRename?(old: string, name: string, hex: string): boolean;
  /** False when the entry can't be deleted after all. */
  onDelete(name: string): boolean;
  /** Whether another name stands in a field. */
  onDirtyChange?(isDirty: boolean): void;
}

/** The entries of an option list, to be renamed and deleted. */
export function OptionEntries({ options, mayChange = () => true, onRename, onDelete, onDirtyChange, ...entry }: Props) {
  const { itemType } = entry;
  const [renaming, setRenaming] = useState<string>();
  const [deleting, setDeleting] = useState<string>();
  /** Where the keyboard goes on after a change of name. */
  const [left, setLeft] = useState<string>();
  if (options.length === 0) return <EmptyState icon={Tags} title="Nothing here yet" note="Add the first one above." />;

  const leave = (name: string) => {
    setRenaming(undefined);
    setLeft(name);
  };
  return (
    <ul
      aria-label={`${itemType} options`}
      onFocus={() => setLeft(undefined)}
      className={classes(
        "grid gap-2",
        onRename
          ? "grid-cols-[repeat(auto-fill,minmax(14rem,1fr))]"
          : "grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))]",
      )}
    >
      {options.map((option, place) => {
        const name = optionName(option);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a name can stand in the list twice
          <li key={place} className="flex min-h-10 items-center gap-1 rounded-lg border border-border py-1 pr-1 pl-2.5">
            {renaming === name ? (
              <EntryFields
                itemType={itemType}
                option={option}
                onConfirm={(next, hex) => onRename?.(name, next, hex) && leave(next || name)}
                onCancel={() => leave(name)}
                onDirtyChange={onDirtyChange}
              />
            ) : (
              <Entry
                // A name that is stored first comes back as a new entry, which then takes the focus.
                key={name}
                {...entry}
                option={option}
                hasFocus={left === name}
                onRename={onRename && (() => mayChange() && setRenaming(name))}
                onDelete={() => mayChange() && setDeleting(name)}
              />
            )}
          </li>
        );
      })}
      <ConfirmDeleteDialog
        open={deleting !== undefined}
        itemType={itemType}
        itemName={deleting}
        onConfirm={() => deleting !== undefined && onDelete(deleting) && setDeleting(undefined)}
        onCancel={() => setDeleting(undefined)}
      />
    </ul>
  );
}

interface EntryProps extends Pick<Props, "used" | "keepsUsedNames"> {
  option: Option;
  hasFocus: boolean;
  onRename?(): void;
  onDelete(): void;
}

function Entry({ option, used, keepsUsedNames = false, hasFocus, onRename, onDelete }: EntryProps) {
  const name = optionName(option);
  const isUsed = used.has(name);
  return (
    <>
      {typeof option !== "string" && (
        <span
          aria-hidden
          className="size-4.5 flex-none rounded-sm border border-border"
          style={{ background: option.hex }}
        />
      )}
      <span title={name} className="min-w-0 flex-1 truncate">
        {name}
        {typeof option !== "string" && <span className="ml-1.5 text-sm text-muted">{option.hex}</span>}
      </span>
      {isUsed && (onRename ? <Badge>In use</Badge> : <span title="In use" className="size-1.5 rounded-full bg-good" />)}
      {onRename && (
        <IconButton
          icon={Pencil}
          label={`Rename ${name}`}
          title="Rename"
          autoFocus={hasFocus}
          disabled={keepsUsedNames && isUsed}
          onClick={onRename}
        />
      )}
      <IconButton
        icon={Trash2}
        label={`Delete ${name}`}
        title={isUsed ? "Cannot delete — used in products" : "Delete"}
        disabled={isUsed}
        onClick={onDelete}
      />
    </>
  );
}

interface FieldsProps extends Pick<Props, "itemType" | "onDirtyChange"> {
  option: Option;
  onConfirm(name: string, hex: string): void;
  onCancel(): void;
}

function EntryFields({ itemType, option, onConfirm, onCancel, onDirtyChange }: FieldsProps) {
  const [name, setName] = useState(optionName(option));
  const [hex, setHex] = useState(typeof option === "string" ? "" : option.hex);
  const isDirty = name !== optionName(option);
  useEffect(() => {
    onDirtyChange?.(isDirty);
    return () => onDirtyChange?.(false);
  }, [onDirtyChange, isDirty]);

  const confirm = () => onConfirm(name.trim(), hex);
  const press = (event: KeyboardEvent) => {
    if (event.key === "Enter") {
      // Else the same key would press the button that gets the focus, and open the field again.
      event.preventDefault();
      confirm();
    } else if (event.key === "Escape") onCancel();
  };
  return (
    <>
      <IconInput
        autoFocus
        aria-label={`${itemType} name`}
        className="control-sm"
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
        onKeyDown={press}
      />
      {hex && <ColorPicker label="Color shade" value={hex} onChange={setHex} />}
      <IconButton icon={Check} label="Save name" onClick={confirm} />
      <IconButton icon={X} label="Cancel" onClick={onCancel} />
    </>
  );
}
