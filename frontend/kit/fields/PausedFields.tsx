import { type ComponentProps, useEffect, useRef } from "react";

/** Switches learn a moment later than other fields that they can be used again. */
const SWITCHES_KNOW_MS = 50;

/**
 * Fields that can't be used while a change is saved. Browsers take the focus from a disabled field: whoever works with
 * the keyboard goes on where they were.
 */
export function PausedFields({ disabled = false, ...fieldset }: Omit<ComponentProps<"fieldset">, "onFocus">) {
  const last = useRef<HTMLElement>(null);
  useEffect(() => {
    if (disabled) return;
    const timer = setTimeout(() => {
      if (document.activeElement === document.body) last.current?.focus();
    }, SWITCHES_KNOW_MS);
    return () => clearTimeout(timer);
  }, [disabled]);
  return (
    <fieldset
      disabled={disabled}
      onFocus={({ target, currentTarget }) => {
        // Popups lie outside of the fields that opened them.
        if (currentTarget.contains(target)) last.current = target;
      }}
      {...fieldset}
    />
  );
}
