/*
 * Shows a card for what was just removed. The button and Ctrl+Z both call onUndo; the cross and
 * the end of the time call onDismiss. It holds no state of its own, so the parent has to unmount
 * it in those callbacks. toastKey restarts the timer and, as the key of the bar, its animation
 * along with it.
 */
import { Undo2, X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { Button, IconButton } from "../../kit";
import "./undoToast.css";

interface Props {
  itemName: string;
  onUndo(): void;
  onDismiss(): void;
  /** In milliseconds. */
  duration?: number;
  /** A new one starts the time again. */
  toastKey: number;
}

/** Offers to put a removed line back, for a few seconds. */
export function UndoToast({ itemName, onUndo, onDismiss, duration = 5_000, toastKey }: Props) {
  // Reads the latest onDismiss when the time is up, so a parent that passes a new function at each
  // render doesn't start the time again.
  const dismiss = useEffectEvent(onDismiss);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another removal starts the time again
  useEffect(() => {
    const timer = setTimeout(() => dismiss(), duration);
    return () => clearTimeout(timer);
  }, [duration, toastKey]);

  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    const isTyping = event.target instanceof HTMLInputElement && event.target.value !== "";
    // While an input with text in it has the focus, Ctrl+Z stays the browser's own undo; an empty
    // input doesn't block it. Keys held down undo once, and lowercasing lets Caps Lock through.
    if (event.key.toLowerCase() !== "z" || !event.ctrlKey || event.repeat || isTyping) return;
    event.preventDefault();
    onUndo();
  });
  useEffect(() => {
    window.addEventListener("keydown", pressKey);
    return () => window.removeEventListener("keydown", pressKey);
  }, []);

  return (
    <div role="status" aria-label={`${itemName} removed from sale. Press Undo to restore.`} className="card undo-toast">
      <div className="min-w-0 flex-1">
        <p className="truncate font-strong">{itemName}</p>
        <p className="text-sm text-muted">Removed from current sale</p>
      </div>
      <Button size="sm" icon={Undo2} shortcut="Ctrl+Z" aria-label="Undo remove" onClick={onUndo}>
        Undo
      </Button>
      <IconButton icon={X} label="Dismiss" onClick={onDismiss} />
      <span key={toastKey} className="undo-time" style={{ animationDuration: `${duration}ms` }} />
    </div>
  );
}
