/*
 * Listens on the window in the capture phase, which comes before listeners on the document, so a
 * key being recorded doesn't set off the shortcut it already has. Repeats and composing are
 * swallowed unreported.
 */
import { useEffect, useEffectEvent } from "react";
import { useWorkTabActive } from "../../kit";

/** While it records, every key press goes to the caller alone. */
export function useKeyRecording(isRecording: boolean, onPress: (event: KeyboardEvent) => void): void {
  const isListening = useWorkTabActive() && isRecording;

  const take = useEffectEvent((event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!event.repeat && !event.isComposing) onPress(event);
  });

  useEffect(() => {
    if (!isListening) return;
    window.addEventListener("keydown", take, { capture: true });
    return () => window.removeEventListener("keydown", take, { capture: true });
  }, [isListening]);
}
