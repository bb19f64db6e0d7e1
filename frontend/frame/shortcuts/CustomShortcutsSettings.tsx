/*
 * Lists the personal shortcuts of the signed-in person and lets them be added, edited, removed or
 * cleared. The rows come from stored state under a key of that person, and this component keeps no
 * second copy of them. The dialog and the buttons build a complete new list and pass it to save,
 * which checks the edit right, writes, and closes what was open. Rights and the shop's own keys
 * can change after a shortcut was made, so the rows are compared with both when they are drawn.
 */
import { Command, Pencil, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import type { CustomShortcut } from "../../../shared/records/settings";
import { useAuth } from "../../core/auth";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { showToast } from "../../core/showToast";
import { useStoredState } from "../../core/store/storedState";
import { Button, Card, DangerQuestion, IconButton, Kbd, useAction, useFeatureGuard } from "../../kit";
import { CustomShortcutDialog, spacedKeys } from "./CustomShortcutDialog";
import { customShortcutStorageKey, readableShortcuts, saveCustomShortcuts } from "./customShortcuts";
import { actionAvailable, CUSTOM_SHORTCUT_ACTIONS, customShortcutAction } from "./shortcutActions";
import { actionIcon } from "./shortcutIcons";

/** The key combinations of the signed-in person. */
export function CustomShortcutsSettings() {
  const { user, canAccessPage, canFeature, posPermissions } = useAuth();
  const mayDo = useFeatureGuard("Settings");
  const [stored] = useStoredState(customShortcutStorageKey(user?.id ?? ""), []);
  // Undefined means closed, an empty object adds a shortcut, and one with edited changes that
  // shortcut.
  const [dialog, setDialog] = useState<{ edited?: CustomShortcut }>();
  const [confirmReset, setConfirmReset] = useState(false);

  // The stored value is used solely through this reading of it, both for the rows and as the
  // starting point of a new list.
  const shortcuts = readableShortcuts(stored);
  // The shop's current function keys, needed to mark a personal shortcut whose keys they have
  // taken over.
  const saleKeys = Object.values(usePosShortcuts());
  // What the person may use now. A saved shortcut outside this list is still shown and can be
  // removed, but its edit button is disabled.
  const available = CUSTOM_SHORTCUT_ACTIONS.filter((action) =>
    actionAvailable(action, canAccessPage, canFeature, posPermissions),
  );
  // With undefined nothing is left out, which is the case when adding. From A and B, editing A
  // gives B and the new row, so an edited shortcut moves to the end; adding gives A, B and the new
  // row.
  const without = (action: string | undefined) => shortcuts.filter((shortcut) => shortcut.action !== action);

  const { run } = useAction("Could not save shortcuts.", showToast.error);
  // Replaces the whole list, so callers pass the rows to be kept as well; an empty array removes
  // all.
  const save = async (rows: CustomShortcut[]) => {
    // The remove button calls save directly, so this is the check that covers it.
    if (!mayDo("edit")) return;
    await run(async () => {
      await saveCustomShortcuts(user?.id, rows);
      showToast.success("Custom shortcuts saved.");
      // Reached after the write has succeeded. If it fails, the dialog or question stays open and
      // nothing that was entered is lost.
      setDialog(undefined);
      setConfirmReset(false);
    });
  };

  return (
    <Card
      title="Custom Shortcuts"
      subtitle="Your personal keys. Add a screen, choose a feature, then press your combination."
      icon={Command}
      actions={
        <Button variant="main" icon={Plus} onClick={() => mayDo("edit") && setDialog({})}>
          Add Shortcut
        </Button>
      }
    >
      {shortcuts.length === 0 ? (
        <p className="py-6 text-center text-muted">
          No custom shortcuts yet. Your existing F-key shortcuts still work.
        </p>
      ) : (
        <ul className="rounded-xl border border-border">
          {shortcuts.map((shortcut) => (
            <ShortcutRow
              key={shortcut.action}
              shortcut={shortcut}
              isAvailable={available.some((action) => action.id === shortcut.action)}
              isKeyTaken={saleKeys.includes(shortcut.keys)}
              onEdit={() => mayDo("edit") && setDialog({ edited: shortcut })}
              onRemove={() => save(without(shortcut.action))}
            />
          ))}
        </ul>
      )}
      <footer className="mt-3 flex flex-wrap items-center gap-2">
        <p className="min-w-80 flex-1 text-sm text-muted">
          Fixed on every screen: F1 Search · F9 Print · F12 Save / Complete. Keys appear only here. Existing button
          labels stay unchanged. Shortcuts pause while typing or another popup is open.
        </p>
        {shortcuts.length > 0 && (
          <Button icon={Trash2} onClick={() => mayDo("edit") && setConfirmReset(true)}>
            Remove all custom shortcuts
          </Button>
        )}
      </footer>
      {dialog && (
        <CustomShortcutDialog
          edited={dialog.edited}
          shortcuts={shortcuts}
          available={available}
          onSave={(shortcut) => save([...without(dialog.edited?.action), shortcut])}
          onClose={() => setDialog(undefined)}
        />
      )}
      {confirmReset && (
        <DangerQuestion
          title="Remove all custom shortcuts?"
          description="Your existing F-key shortcuts will stay unchanged."
          icon={Trash2}
          action="Remove All"
          onConfirm={() => save([])}
          onCancel={() => setConfirmReset(false)}
        />
      )}
    </Card>
  );
}

interface RowProps {
  shortcut: CustomShortcut;
  /**
   * False when the person's rights no longer cover the action. It blocks editing but not removing.
   */
  isAvailable: boolean;
  /** The function keys of the whole shop have got it since. */
  isKeyTaken: boolean;
  onEdit(): void;
  onRemove(): void;
}

/**
 * A row keeps the text of its keys even when they clash with the shop's, so the person can see
 * which combination to replace.
 */
function ShortcutRow({ shortcut, isAvailable, isKeyTaken, onEdit, onRemove }: RowProps) {
  const action = customShortcutAction(shortcut.action);
  // Label, screen and icon all come from the action, so an id that is not known has nothing to
  // show and gets no row.
  if (!action) return null;
  const Icon = actionIcon(action);
  return (
    <li className="flex items-center gap-2.5 border-b border-line px-3 py-2 last:border-0">
      <Icon size={16} className="flex-none text-accent" aria-hidden />
      <div className="min-w-0 flex-1">
        <p className="truncate font-semibold">{action.label}</p>
        <p className="truncate text-sm text-muted">
          {action.screen}
          {!isAvailable && " · Permission unavailable"}
          {isKeyTaken && ` · ${shortcut.keys} now belongs to the shop's keys. Choose another one.`}
        </p>
      </div>
      <Kbd>{spacedKeys(shortcut.keys)}</Kbd>
      <IconButton icon={Pencil} label={`Edit ${action.label} shortcut`} disabled={!isAvailable} onClick={onEdit} />
      <IconButton icon={Trash2} label={`Remove ${action.label} shortcut`} onClick={onRemove} />
    </li>
  );
}
