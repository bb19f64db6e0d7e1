/*
 * A controlled search box with an icon at the left and, if given, a key hint at the right that
 * lets clicks through to the input.
 */
import { Search } from "lucide-react";
import type { ComponentProps } from "react";
import { classes } from "./classes";
import { Kbd } from "./Kbd";

interface Props extends Omit<ComponentProps<"input">, "onChange" | "value"> {
  /** What is searched: placeholder and accessible name. */
  label: string;
  value: string;
  onChange(value: string): void;
  /** The key that leads here, shown at the right. */
  shortcut?: string;
}

/**
 * `className` styles the wrapper, not the input. The other props are spread after the defaults, so
 * a caller can replace `type` or `placeholder`, but before `value` and `onChange`, which therefore
 * stay wired to this component's own props.
 */
export function SearchField({ label, value, onChange, shortcut, className, ...input }: Props) {
  return (
    <div className={classes("relative min-w-40 flex-1", className)}>
      <Search size={16} className="control-icon" aria-hidden />
      <input
        type="text"
        autoComplete="off"
        placeholder={label}
        aria-label={label}
        {...input}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className={classes("control control-with-icon", shortcut && "pr-12")}
      />
      {shortcut && (
        <span className="pointer-events-none absolute top-1/2 right-3 -translate-y-1/2">
          <Kbd>{shortcut}</Kbd>
        </span>
      )}
    </div>
  );
}
