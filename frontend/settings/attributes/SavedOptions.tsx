/*
 * Collects renames and deletions of one option list as `edits` and shows the stored list with them
 * applied. Saving replays the edits on the current list, and adding an entry takes the same path,
 * so pending edits are stored along with it. The list itself is described by props, which lets
 * plain names and colours share this code.
 */
import { useEffect, useMemo, useState } from "react";
import { optionName } from "../../../shared/catalogue/businessTypes";
import type { OptionLists } from "../../../shared/events/optionLists";
import { showToast } from "../../core/showToast";
import type { NextValue } from "../../core/store/nextValue";
import { Card, useAction, useFeatureGuard, useSavedNote } from "../../kit";
import { SaveBar } from "../SaveBar";
import { NewOption } from "./NewOption";
import { OptionEntries } from "./OptionEntries";
import { editedOptions, hasName, type Option, type OptionEdit } from "./optionEdits";
import { useUsedOptions } from "./usedOptions";

export interface EditorProps {
  onDirtyChange(isDirty: boolean): void;
}

interface Props<Entry extends Option> extends EditorProps {
  list: keyof OptionLists;
  /** What one entry is, such as "Brand", and what the list is called. */
  itemType: string;
  title: string;
  placeholder: string;
  stored: readonly Entry[];
  replace(next: NextValue<readonly Entry[]>): Promise<void>;
  /**
   * Builds an entry from the fields; lists of plain names can ignore the shade.
   */
  entryOf(name: string, hex: string): Entry;
  hasHex?: boolean;
  /** The entries have no other name. */
  isFixed?: boolean;
}

/** An option list whose renamed and deleted entries wait for the Save button. A new one is stored at once, with them. */
export function SavedOptions<Entry extends Option>(props: Props<Entry>) {
  const { list, itemType, title, placeholder, stored, replace, entryOf, hasHex, isFixed, onDirtyChange } = props;
  const [edits, setEdits] = useState<readonly OptionEdit<Entry>[]>([]);
  const [isSaved, saySaved] = useSavedNote();
  const mayDo = useFeatureGuard("Settings");
  const saving = useAction(`${title} could not be saved.`, showToast.error);
  const used = useUsedOptions(list);
  // Edits run in order, each on the result of the one before. Renaming "Red" to "Rose" and then
  // deleting "Rose" therefore removes the stored "Red".
  const options = useMemo(() => editedOptions(stored, edits), [stored, edits]);
  const isDirty = edits.length > 0;
  useEffect(() => onDirtyChange(isDirty), [onDirtyChange, isDirty]);

  // Without an argument this stores just the edits. A refused permission gives false, which
  // `NewOption` treats like a failed save.
  const store = async (added?: Entry) =>
    mayDo("edit") &&
    saving.run(async () => {
      await replace((now) => {
        const kept = editedOptions(now, edits);
        // The name is checked again because the current list may have gained it since it was
        // typed; then the edits are stored without a second entry.
        return added === undefined || hasName(kept, optionName(added)) ? kept : [...kept, added];
      });
      // Drops just the edits that were sent. If two were sent and a third was made meanwhile,
      // `slice(2)` leaves the third pending. When `replace` fails this line isn't reached, so the
      // edits stay.
      setEdits((later) => later.slice(edits.length));
      saySaved();
    });
  // Nothing is stored yet, so this can't fail; true closes the name field or the delete dialog.
  const change = (name: string, becomes: Entry | null) => {
    setEdits([...edits, { name, becomes }]);
    return true;
  };

  return (
    <div className="grid gap-2.5">
      <Card className="grid gap-3">
        <NewOption
          itemType={itemType}
          placeholder={placeholder}
          hasHex={hasHex}
          canAdd={(name) => !hasName(options, name)}
          onAdd={(name, hex) => store(entryOf(name, hex))}
        />
        <OptionEntries
          itemType={itemType}
          options={options}
          used={used}
          onRename={
            isFixed
              ? undefined
              : (old, name, hex) => !name || (name === old && !hasHex) || change(old, entryOf(name, hex))
          }
          onDelete={(name) => change(name, null)}
        />
      </Card>
      <SaveBar
        type="button"
        label={`Save ${title}`}
        isSaved={isSaved}
        busy={saving.busy}
        disabled={!isDirty && !isSaved}
        onClick={() => isDirty && store()}
      >
        {isDirty && <span className="flex-1 text-warn">Unsaved changes</span>}
      </SaveBar>
    </div>
  );
}
