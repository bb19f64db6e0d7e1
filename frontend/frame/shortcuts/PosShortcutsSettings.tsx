/*
 * Edits the shop-wide function keys as a draft that takes effect when it is saved. Recording a
 * key, turning one off and restoring the defaults all go through change, which replaces the
 * pending map; save writes that map and makes it the new point of comparison. One action at a time
 * can wait for a key, and the same save serves the button and the guard for unsaved changes.
 */
import { Check, Keyboard, RotateCcw, Save, X } from "lucide-react";
import { useState } from "react";
import {
  DEFAULT_POS_SHORTCUTS,
  getPosShortcuts,
  POS_SHORTCUT_LABELS,
  type PosAction,
  savePosShortcuts,
} from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Badge, Button, Card, CardFooter, IconButton, Kbd, useAction, useDirtyGuard, useFeatureGuard } from "../../kit";
import { assignSaleKey, haveSameKeys, keyedActions, SALE_KEY_GROUPS } from "./saleKeyGroups";
import { hasModifier, isFunctionKey } from "./shortcutKeys";
import { useKeyRecording } from "./useKeyRecording";

/** The function keys of the sale, order and return screens, the same for everybody in the shop. */
export function PosShortcutsSettings() {
  const mayDo = useFeatureGuard("Settings");
  // The function itself is passed, so React calls it for the first render and not at each later
  // one.
  const [savedMap, setSavedMap] = useState(getPosShortcuts);
  const [pending, setPending] = useState(savedMap);
  // The action that waits for a key; undefined when none does.
  const [listening, setListening] = useState<PosAction>();
  const [saved, setSaved] = useState(false);
  const { run } = useAction("Shortcuts could not be saved.", showToast.error);
  // The maps are compared by their keys, so a change that is taken back leaves nothing to save.
  const isDirty = !haveSameKeys(pending, savedMap);

  // A new draft ends the recording and withdraws the "Saved" notice, which would no longer be true
  // of it.
  const change = (keys: typeof pending) => {
    setPending(keys);
    setListening(undefined);
    setSaved(false);
  };

  useKeyRecording(listening !== undefined, (event) => {
    // Comes before the check of rights, so a recording can be cancelled in any case.
    if (event.key === "Escape") return setListening(undefined);
    if (!listening || !mayDo("edit")) return;
    // The return leaves listening set: after the message the next key press is tried for the same
    // action.
    if (hasModifier(event) || !isFunctionKey(event.key)) {
      return showToast.error("Press F1-F12 without modifiers. Escape cancels.");
    }
    // A key that served another action is taken from it, and movedFrom names that action. The
    // person is told, since the other row may be out of sight.
    const { keys, movedFrom } = assignSaleKey(pending, listening, event.key);
    change(keys);
    if (movedFrom) showToast.info(`${event.key} moved from ${POS_SHORTCUT_LABELS[movedFrom]}`);
  });

  // The result also goes to useDirtyGuard, so a missing right has to answer false and not just
  // end.
  const save = async () => {
    if (!mayDo("edit")) return false;
    return run(async () => {
      await savePosShortcuts(pending);
      // If the write fails, this is not reached and the draft still counts as unsaved. The map
      // marked as saved is the one that was written, so a key changed in the meantime remains
      // unsaved too.
      setSavedMap(pending);
      setListening(undefined);
      setSaved(true);
    });
  };
  useDirtyGuard(isDirty, save);

  // The first that applies is shown: a running recording hides the unsaved notice, and that one
  // hides the saved notice.
  const status =
    (listening && `Press a key for ${POS_SHORTCUT_LABELS[listening]}. A used key moves within this screen.`) ||
    (isDirty && "You have unsaved shortcut changes.") ||
    (saved && "Shortcuts saved. Ready to use on POS.") ||
    "Keys can be reused on different screens.";

  return (
    <Card
      title="POS Shortcuts"
      subtitle="Click a key, then press F1-F12. Esc cancels."
      icon={Keyboard}
      actions={<Badge tone="accent">{keyedActions(pending).length} active</Badge>}
    >
      <div className="mb-3 grid items-start gap-3 lg:grid-cols-2 lg:grid-rows-[auto_1fr]">
        {SALE_KEY_GROUPS.map(({ screen, actions }) => (
          <section key={screen} className="rounded-xl border border-border first:row-span-2">
            <header className="tinted-row flex justify-between rounded-t-xl px-3 py-2">
              <h3 className="font-strong">{screen}</h3>
              <span className="text-muted">
                {keyedActions(pending, actions).length}/{actions.length} on
              </span>
            </header>
            <ul>
              {actions.map((action) => (
                <KeyRow
                  key={action}
                  action={action}
                  keyName={pending[action]}
                  listening={listening === action}
                  onRecord={() => {
                    if (!mayDo("edit")) return;
                    setListening(action);
                    setSaved(false);
                  }}
                  onTurnOff={() => {
                    // An empty text stands for "no key"; the action stays in the map and its row
                    // shows "Off".
                    if (mayDo("edit")) change({ ...pending, [action]: "" });
                  }}
                />
              ))}
            </ul>
          </section>
        ))}
      </div>
      <CardFooter>
        <div className="min-w-0 flex-1">
          <p role="status">{status}</p>
          <p className="mt-0.5 text-sm text-muted">
            <Kbd>Esc</Kbd> close popup · <Kbd>Enter</Kbd> checkout outside fields / close receipt
          </p>
        </div>
        <Button icon={RotateCcw} onClick={() => mayDo("edit") && change({ ...DEFAULT_POS_SHORTCUTS })}>
          Reset defaults
        </Button>
        <Button
          variant="main"
          icon={saved ? Check : Save}
          disabled={!isDirty}
          data-shortcut-action="form.save"
          onClick={save}
        >
          {saved ? "Saved" : "Save Changes"}
        </Button>
      </CardFooter>
    </Card>
  );
}

interface KeyRowProps {
  action: PosAction;
  /**
   * Empty when the action is turned off.
   */
  keyName: string;
  listening: boolean;
  onRecord(): void;
  onTurnOff(): void;
}

function KeyRow({ action, keyName, listening, onRecord, onTurnOff }: KeyRowProps) {
  const label = POS_SHORTCUT_LABELS[action];
  // A label such as "Cart: hold bill" is split and reversed, so the name is "hold bill" and the
  // place "Cart". Without a colon the whole label is the name and the place stays undefined.
  const [name = "", place] = label.split(": ").reverse();
  const usual = DEFAULT_POS_SHORTCUTS[action];
  // The default is mentioned when the current key differs from it. With place "Cart", key F4 and
  // default F2 the note reads "Cart · Default F2"; absent parts are filtered out, so no stray dot
  // remains.
  const note = [place, keyName !== usual && `Default ${usual || "Off"}`].filter(Boolean).join(" · ");
  return (
    <li className="flex min-h-9 items-center gap-1.5 border-t border-line px-3 py-1">
      <div className="min-w-0 flex-1">
        <p className="truncate">{name.charAt(0).toUpperCase() + name.slice(1)}</p>
        {note && <p className="truncate text-sm text-muted">{note}</p>}
      </div>
      {keyName && <IconButton icon={X} label={`Disable ${label}`} title="Disable shortcut" onClick={onTurnOff} />}
      <Button
        size="sm"
        variant={listening ? "main" : "secondary"}
        className="w-12"
        aria-label={`Change key for ${label}`}
        onClick={onRecord}
      >
        {listening ? "..." : keyName || "Off"}
      </Button>
    </li>
  );
}
