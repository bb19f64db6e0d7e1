/*
 * A form of three steps that depend on each other: a screen, a feature of that screen, and the
 * keys for it. Changing an earlier step empties the later ones. While listening is on,
 * useKeyRecording passes key events to the handler, which checks a combination before it takes it
 * over. Saving checks everything once more and hands the shortcut to onSave; the dialog itself
 * stores nothing and stays open until its owner closes it.
 */
import { Keyboard, Save } from "lucide-react";
import { useState } from "react";
import type { CustomShortcut } from "../../../shared/records/settings";
import { getPosShortcuts } from "../../core/settings";
import { Button, ErrorLine, Field, FormPopup, FormPopupFooter } from "../../kit";
import { validateCustomShortcut } from "./customShortcuts";
import { ShortcutIconSelect } from "./ShortcutIconSelect";
import { customShortcutAction, type ShortcutAction } from "./shortcutActions";
import { actionIcon, screenIcon } from "./shortcutIcons";
import { shortcutKeys } from "./shortcutKeys";
import { useKeyRecording } from "./useKeyRecording";

/**
 * Holding Ctrl sends a key event of its own before the letter arrives. Events with these names are
 * passed over, so that recording waits for the key that completes the combination.
 */
const MODIFIERS = ["Control", "Alt", "AltGraph", "Shift", "Meta"];

/**
 * For display only: "Ctrl+H" is shown as "Ctrl + H", while the stored text keeps its form.
 */
export const spacedKeys = (keys: string): string => keys.replaceAll("+", " + ");

interface Props {
  /** The shortcut that is edited; nothing when one is added. */
  edited?: CustomShortcut;
  /**
   * The whole list, with the edited shortcut still in it. That is why checks against it also look
   * at the edited action.
   */
  shortcuts: readonly CustomShortcut[];
  /** What this person may bind keys to. */
  available: readonly ShortcutAction[];
  onSave(shortcut: CustomShortcut): void;
  onClose(): void;
}

/** Where a person chooses what a key combination does, and presses it. */
export function CustomShortcutDialog({ edited, shortcuts, available, onSave, onClose }: Props) {
  // The screen is not part of a shortcut, so it is looked up from the action. With no action, or
  // one that is not known, it stays empty and the second step is disabled.
  const [screen, setScreen] = useState(() => customShortcutAction(edited?.action ?? "")?.screen ?? "");
  const [action, setAction] = useState(edited?.action ?? "");
  const [keys, setKeys] = useState(edited?.keys ?? "");
  const [listening, setListening] = useState(false);
  const [error, setError] = useState("");

  // Keys are checked together with an action, so a new choice of screen or feature discards them,
  // along with the error and a running recording.
  const startOver = () => {
    setKeys("");
    setError("");
    setListening(false);
  };
  const problemOf = (pressed: string) =>
    validateCustomShortcut({ action, keys: pressed }, shortcuts, getPosShortcuts(), edited?.action);

  useKeyRecording(listening, (event) => {
    // Leaves the keys as they were before recording began.
    if (event.key === "Escape") return setListening(false);
    if (MODIFIERS.includes(event.key)) return;
    const pressed = shortcutKeys(event);
    // Without a usable combination the general hint is shown; otherwise the text comes from the
    // validation, which gives nothing when all is well.
    const problem = pressed ? problemOf(pressed) : "Use Ctrl, Alt or the Windows key with a letter, or an F1–F12 key.";
    setError(problem ?? "");
    // Listening stays on after a refusal, so the person can press another combination without
    // clicking again.
    if (!pressed || problem) return;
    setKeys(pressed);
    setListening(false);
  });

  const save = () => {
    // The owner works out the available actions anew at each render, so the chosen one may have
    // gone since. The keys are checked again for the same reason: other shortcuts may have
    // changed.
    const isAvailable = available.some((each) => each.id === action);
    const problem = isAvailable ? problemOf(keys) : "This feature is not available to your account.";
    setError(problem ?? "");
    if (!problem) onSave({ action, keys });
  };

  // A set keeps the order of first appearance, so the screens follow the order of the actions.
  const screens = [...new Set(available.map((each) => each.screen))];
  // A feature that has a shortcut stays visible but cannot be chosen for a second one. The feature
  // being edited is exempt, or its own entry would be disabled.
  const isTaken = (each: ShortcutAction) =>
    each.id !== edited?.action && shortcuts.some((shortcut) => shortcut.action === each.id);

  return (
    <FormPopup
      icon={Keyboard}
      title={edited ? "Edit Shortcut" : "Add Shortcut"}
      onClose={onClose}
      closeLabel="Close shortcut setup"
      data-shortcut-capture
      footer={
        <FormPopupFooter
          icon={Save}
          label="Save Shortcut"
          submitProps={{ disabled: !action || !keys || listening, "data-shortcut-action": "form.save" }}
          onSubmit={save}
          onCancel={onClose}
        />
      }
    >
      <Field label="1. Choose a screen">
        {(wiring) => (
          <ShortcutIconSelect
            {...wiring}
            autoFocus
            placeholder="Select screen"
            value={screen}
            options={screens.map((name) => ({ value: name, label: name, icon: screenIcon(name) }))}
            onChange={(name) => {
              setScreen(name);
              // The old feature belongs to the screen just left and would not be among the new
              // options.
              setAction("");
              startOver();
            }}
          />
        )}
      </Field>
      <Field label="2. Choose a feature">
        {(wiring) => (
          <ShortcutIconSelect
            {...wiring}
            placeholder="Select feature"
            disabled={!screen}
            value={action}
            options={available
              .filter((each) => each.screen === screen)
              .map((each) => ({
                value: each.id,
                label: isTaken(each) ? `${each.label} (already added)` : each.label,
                icon: actionIcon(each),
                disabled: isTaken(each),
              }))}
            onChange={(chosen) => {
              setAction(chosen);
              startOver();
            }}
          />
        )}
      </Field>
      <Field
        label="3. Click below, then press your keys"
        hint="Example: Ctrl + H for Hold. Ctrl, Alt, Windows and Shift can be combined with a letter. They work only while this app is the active window. Duplicate, editing and keys Windows keeps for itself are blocked."
      >
        {(wiring) => (
          <Button
            {...wiring}
            size="lg"
            className="w-full"
            aria-label="Record shortcut keys"
            disabled={!action}
            // While it records, Escape belongs to it and not to the dialog.
            data-escape-surface={listening || undefined}
            onClick={() => setListening(true)}
          >
            {(listening && "Listening… press your combination (Esc cancels)") ||
              (keys && spacedKeys(keys)) ||
              "Click to record keys"}
          </Button>
        )}
      </Field>
      <ErrorLine>{error}</ErrorLine>
    </FormPopup>
  );
}
