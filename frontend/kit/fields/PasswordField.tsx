import { Eye, EyeOff } from "lucide-react";
import { useState } from "react";
import { classes } from "../classes";
import { IconButton } from "../IconButton";
import { TextField, type TextFieldProps } from "./TextField";

interface Props extends Omit<TextFieldProps, "type"> {
  /** What it hides, as its eye names it. Only passwords are offered to the browser's password list. */
  secret?: "password" | "username" | "token";
  /** For a password that somebody chooses for another person, and so has to read. */
  startsShown?: boolean;
  /** Set by a switch that shows several fields at once; the field then has no eye. */
  shown?: boolean;
}

/** A text that shows as dots until its eye is pressed. */
export function PasswordField({ secret = "password", startsShown = false, shown, end, className, ...field }: Props) {
  const [isOpen, setOpen] = useState(startsShown);
  const isShown = shown ?? isOpen;
  const isPassword = secret === "password";
  return (
    <TextField
      spellCheck={false}
      {...field}
      type={isPassword && !isShown ? "password" : "text"}
      className={classes(isPassword && isShown && "font-mono", !isPassword && !isShown && "control-dots", className)}
      end={
        <>
          {end}
          {shown === undefined && (
            <IconButton
              icon={isOpen ? EyeOff : Eye}
              label={`${isOpen ? "Hide" : "Show"} ${secret}`}
              tabIndex={-1}
              disabled={field.disabled}
              onClick={() => setOpen(!isOpen)}
            />
          )}
        </>
      }
    />
  );
}
