import { Search } from "lucide-react";
import { classes } from "../classes";
import { Kbd } from "../Kbd";
import { TextField, type TextFieldProps } from "./TextField";

interface Props extends Omit<TextFieldProps, "hideLabel" | "icon" | "end"> {
  /** What is searched: it stands in the empty field. */
  label: string;
  /** The key that leads here, shown at the right. */
  shortcut?: string;
}

/**
 * Searches a list; it takes the room that a row of filters has left. What ends with Enter, as every scan does, is marked:
 * the next scan takes its place, where two codes in a row would find nothing.
 */
export function SearchField({ label, shortcut, className, onKeyDown, ...field }: Props) {
  return (
    <div className={classes("min-w-40 flex-1", className)}>
      <TextField
        placeholder={label}
        {...field}
        hideLabel
        label={label}
        icon={Search}
        end={shortcut && <Kbd>{shortcut}</Kbd>}
        onKeyDown={(event) => {
          onKeyDown?.(event);
          const { currentTarget, key, nativeEvent } = event;
          const isEntered = key === "Enter" && !nativeEvent.isComposing;
          if (isEntered && document.activeElement === currentTarget) currentTarget.select();
        }}
      />
    </div>
  );
}
