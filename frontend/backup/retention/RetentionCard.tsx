/*
 * Draws the form for how many backups are kept and whether they are encrypted. It has no state of
 * its own: the values come from `retention`, and each input hands back just its changed field
 * through `change`. The password field exists only while encryption is switched on, and its hint
 * depends on whether this computer already holds a password. Submitting calls `save`, and `saving`
 * carries the progress to the button.
 */
import { ShieldCheck, TriangleAlert } from "lucide-react";
import { MIN_PASSWORD_LENGTH } from "../../../shared/people/accounts";
import { Card, PasswordField, SelectField, Switch } from "../../kit";
import { SaveButton } from "../SaveButton";
import type { Retention } from "./useRetention";

/** How many backups are kept, and whether a password protects them. */
export function RetentionCard({ retention }: { retention: Retention }) {
  const { values, change, hasPassword, saving, save } = retention;
  return (
    <Card title="Retention & Security" icon={ShieldCheck} className="flex flex-col">
      <form
        noValidate
        className="flex flex-1 flex-col gap-3.5"
        onSubmit={(event) => {
          // Without this the browser would submit the form by itself and load the page anew, and
          // what was typed would be lost.
          event.preventDefault();
          // `noValidate` switches the browser's own checks off, so the field's `minLength` does
          // not stop a submit. A password that is too short is refused in `save`, which also
          // passes over text left in the field after encryption was switched off.
          save();
        }}
      >
        <div className="grid flex-1 content-start gap-3.5">
          <SelectField
            label="Keep Last N Backups"
            hint="Keep 1-3 recent backups (default: 3). Older backups are removed after a successful new backup."
            value={values.keepCount}
            onChange={(keepCount) => change({ keepCount })}
          >
            <option value="1">1 backup</option>
            <option value="2">2 backups</option>
            <option value="3">3 backups</option>
          </SelectField>
          <div className="grid gap-3 rounded-lg bg-soft p-3">
            <Switch
              label="Encrypt backups with a password"
              checked={values.encrypt}
              onChange={(encrypt) => change({ encrypt })}
            />
            {values.encrypt && (
              <>
                <PasswordField
                  label="Backup password"
                  hint={
                    hasPassword
                      ? "A password is saved on this computer and is used when this field is left empty."
                      : "No password saved yet — type one and press Save Settings."
                  }
                  placeholder="At least 6 characters"
                  minLength={MIN_PASSWORD_LENGTH}
                  autoComplete="new-password"
                  value={values.password}
                  onChange={(password) => change({ password })}
                />
                <p className="flex gap-1.5 text-bad">
                  <TriangleAlert size={15} className="mt-0.5 flex-none" aria-hidden />
                  If you lose this password the backup cannot be restored. There is no recovery.
                </p>
              </>
            )}
          </div>
        </div>
        <SaveButton label="Save Settings" {...saving} />
      </form>
    </Card>
  );
}
