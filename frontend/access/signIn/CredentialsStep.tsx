/*
 * Shows the chosen role above the sign-in form and passes the form's own props straight through,
 * so the typed values, the progress and the error stay with the caller. Both ways back to the
 * roles hang on one optional callback: without it neither button is drawn.
 */
import { ArrowLeft } from "lucide-react";
import type { ComponentProps } from "react";
import { Badge, Button } from "../../kit";
import type { LoginRole } from "./loginRoles";
import { RoleFace } from "./RoleStep";
import { ScreenHeader } from "./ScreenHeader";
import { SignInForm } from "./SignInForm";

interface Props extends ComponentProps<typeof SignInForm> {
  role: LoginRole;
  /** Missing where there is only this role. */
  onChangeRole?(): void;
}

/** The name and password for the chosen role. */
export function CredentialsStep({ role, onChangeRole, ...form }: Props) {
  // True in "signing-in" and in "signed-in" alike, so the role can't change under a request
  // already sent with it, nor in the moment before the page is left.
  const busy = form.progress !== "typing";
  return (
    <div className="grid gap-4">
      <div className="grid justify-items-start gap-2">
        <Badge tone="accent">Sign In</Badge>
        <ScreenHeader title="Enter Credentials" text="Enter your username and password to continue" />
      </div>
      <section aria-label={`Signing in as ${role.label}`} className="card flex items-center gap-3 p-2.5">
        <RoleFace role={role} />
        {onChangeRole && (
          <Button variant="quiet" size="sm" aria-label="Change role" disabled={busy} onClick={onChangeRole}>
            Change
          </Button>
        )}
      </section>
      <SignInForm {...form} />
      {onChangeRole && (
        <Button
          variant="quiet"
          icon={ArrowLeft}
          aria-label="Back to role selection"
          disabled={busy}
          onClick={onChangeRole}
        >
          Back to Role Selection
        </Button>
      )}
    </div>
  );
}
