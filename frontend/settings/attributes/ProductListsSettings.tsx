/*
 * Edits the units or the departments with one component, where `kind` picks the list, its writer
 * and the wording. What is shown is the stored list joined with the names that products carry.
 * Adding, renaming and deleting check permission and names first, then go through `write`, which
 * applies the change to the current list and reports the outcome.
 */
import { useEffect, useMemo, useState } from "react";
import { useAttributes } from "../../catalogue";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { Card, useDirtyGuard, useFeatureGuard } from "../../kit";
import { NewOption } from "./NewOption";
import { OptionEntries } from "./OptionEntries";
import { editedOptions, hasName } from "./optionEdits";
import type { EditorProps } from "./SavedOptions";
import { useUsedOptions } from "./usedOptions";

interface Props extends EditorProps {
  kind: "units" | "departments";
}

/** What products carry counts as an entry of the list, also where it was never added to it. */
const withUsed = (stored: readonly string[], used: ReadonlySet<string>) => [...new Set([...stored, ...used])];

/** The units or departments. Each change is stored at once. */
export function ProductListsSettings({ kind, onDirtyChange }: Props) {
  const label = kind === "units" ? "Unit" : "Department";
  const lists = useAttributes();
  const stored = lists[kind];
  const replace = kind === "units" ? lists.replaceUnits : lists.replaceDepartments;
  const used = useUsedOptions(kind);
  // Stored "pcs, kg" and used "kg, box" give "pcs, kg, box": stored entries keep their order and
  // the rest follow.
  const options = useMemo(() => withUsed(stored, used), [stored, used]);

  const [isAdding, setAdding] = useState(false);
  const [isRenaming, setRenaming] = useState(false);
  // The two fields report separately, so that clearing one doesn't hide unsaved text in the other.
  const isDirty = isAdding || isRenaming;
  useDirtyGuard(isDirty);
  useEffect(() => onDirtyChange(isDirty), [onDirtyChange, isDirty]);

  const mayDo = useFeatureGuard("Settings");
  // The change is made to the list as it is at the time of writing, not to the one on screen. Used
  // names are joined in here too, so a write also stores those that the list lacked. A failure is
  // answered with false instead of being thrown.
  const write = async (done: string, next: (options: readonly string[]) => readonly string[]) => {
    try {
      await replace((now) => next(withUsed(now, used)));
      showToast.success(`${label} ${done}`);
      return true;
    } catch (error) {
      showFailure(error, `${label}s could not be saved.`);
      return false;
    }
  };
  const isTaken = (name: string, others: readonly string[]) => {
    if (!hasName(others, name)) return false;
    showToast.error(`${label} already exists`);
    return true;
  };

  // False, whether from a refusal or a failed write, makes `NewOption` put the typed name back.
  const add = async (name: string) =>
    mayDo("edit") && !isTaken(name, options) && write("added", (all) => [...all, name]);
  // The old name is left out of the comparison, so "kg" can become "Kg" although names are
  // compared without regard to case. True means that the write has begun, not that it succeeded:
  // the field closes at once.
  const rename = (old: string, name: string) => {
    const others = options.filter((option) => option !== old);
    if (!mayDo("edit") || used.has(old) || !name || isTaken(name, others)) return false;
    void write("updated", (all) => editedOptions(all, [{ name: old, becomes: name }]));
    return true;
  };
  // Use is checked again here, since a product may have taken the name while the dialog was open.
  // False keeps the dialog open.
  const remove = (name: string) => {
    if (!mayDo("edit") || used.has(name)) return false;
    void write("deleted", (all) => editedOptions(all, [{ name, becomes: null }]));
    return true;
  };

  return (
    <Card className="grid gap-3">
      <p className="text-sm text-muted">
        Manage {kind} used in Add New Product. Changes are saved immediately. Options used by products cannot be renamed
        or deleted until those products are reassigned.
      </p>
      <NewOption
        itemType={label}
        placeholder={`New ${label.toLowerCase()}`}
        addLabel={`Add ${label}`}
        onAdd={add}
        onDirtyChange={setAdding}
      />
      <OptionEntries
        itemType={label}
        options={options}
        used={used}
        keepsUsedNames
        mayChange={() => mayDo("edit")}
        onRename={rename}
        onDelete={remove}
        onDirtyChange={setRenaming}
      />
    </Card>
  );
}
