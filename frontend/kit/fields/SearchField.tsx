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

/** Searches a list; it takes the room that a row of filters has left. */
export function SearchField({ label, shortcut, className, ...field }: Props) {
  return (
    <div className={classes("min-w-40 flex-1", className)}>
      <TextField
        placeholder={label}
        {...field}
        hideLabel
        label={label}
        icon={Search}
        end={shortcut && <Kbd>{shortcut}</Kbd>}
      />
    </div>
  );
}
