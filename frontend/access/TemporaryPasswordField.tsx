/*
 * A controlled password input inside a labelled field, with an eye button that switches its text
 * between hidden and readable. The caller owns the value and hears each edit as a plain string,
 * while the visibility is kept here.
 */
import { Eye, EyeOff } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { classes, Field, IconButton } from "../frame/kit";

interface Props
  extends Omit<ComponentProps<typeof Field>, "children">,
    Pick<ComponentProps<"input">, "autoFocus" | "placeholder" | "value"> {
  onChange(value: string): void;
  /**
   * Read once, as the initial state: a change of this prop after the first render neither shows
   * nor hides the text.
   */
  startsShown?: boolean;
}

/** For a password that somebody chooses for another person, and so may have to read. */
export function TemporaryPasswordField({ label, hint, error, onChange, startsShown = false, ...input }: Props) {
  // Also picks the monospaced font, in which similar characters are easier to tell apart.
  const [shown, setShown] = useState(startsShown);
  return (
    <Field label={label} hint={hint} error={error}>
      {(wiring) => (
        <div className="relative">
          <input
            {...input}
            {...wiring}
            type={shown ? "text" : "password"}
            autoComplete="new-password"
            spellCheck={false}
            className={classes("control pr-10", shown && "font-mono")}
            onChange={(event) => onChange(event.currentTarget.value)}
          />
          <span className="absolute inset-y-0 right-1.5 flex items-center">
            <IconButton
              icon={shown ? EyeOff : Eye}
              label={shown ? "Hide password" : "Show password"}
              tabIndex={-1}
              onClick={() => setShown(!shown)}
            />
          </span>
        </div>
      )}
    </Field>
  );
}
