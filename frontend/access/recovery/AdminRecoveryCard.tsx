/*
 * Shows whether a recovery code exists and creates one on request. Without a code, one press
 * creates it; with one, the press first asks, because the current code will stop working. A new
 * code is held in this component's state and shown in place of the buttons.
 */
import { useState } from "react";
import { formatDate } from "../../core/text/format";
import { Button, Card, ErrorLine, useAction } from "../../kit";
import { CodeShown } from "./CodeShown";
import { RECOVERY_FAILED } from "./recoveryChannel";
import { createRecoveryCode, useRecoveryCodeStatus } from "./recoveryCode";

/** Whether the administrator has a recovery code, and a new one on request. */
export function AdminRecoveryCard() {
  const status = useRecoveryCodeStatus();
  // Empty until a code is created here. It is lost when the card is unmounted, and the card has no
  // way to show it again.
  const [code, setCode] = useState("");
  /** Undefined until somebody has asked: from then on the focus goes to whatever takes the place of the pressed button. */
  const [isAsking, setAsking] = useState<boolean>();
  const { busy, error, run } = useAction(RECOVERY_FAILED);
  // Nothing is drawn without a status. The hooks all stand above, so their order does not change
  // when it arrives.
  if (!status) return null;

  const create = () =>
    run(async () => {
      // Should this fail, the code stays empty and the question stays as it was, so the press can
      // be repeated.
      setCode(await createRecoveryCode());
      setAsking(false);
    });
  // A code just made is dated now, without relying on status to have caught up.
  const createdAt = code ? Date.now() : status.createdAt;
  return (
    <Card title="Administrator recovery code">
      <div className="grid justify-items-start gap-3">
        <p>
          {createdAt
            ? `Your recovery code is set (created ${formatDate(createdAt)}). Use it on the sign-in screen (Forgot Password?) if you forget your password.`
            : "You have no recovery code yet. Create one so you can reset a forgotten password yourself."}
        </p>
        {code && (
          <div className="grid gap-2">
            <CodeShown code={code} />
            <p className="text-muted">Shown only now. The old code no longer works.</p>
          </div>
        )}
        {!code && isAsking && (
          <div className="flex flex-wrap items-center gap-2">
            <span className="font-semibold text-warn">The current code will stop working.</span>
            <Button variant="main" busy={busy} onClick={create}>
              Create new code
            </Button>
            <Button autoFocus disabled={busy} onClick={() => setAsking(false)}>
              Cancel
            </Button>
          </div>
        )}
        {!code && !isAsking && (
          <Button autoFocus={isAsking === false} busy={busy} onClick={status.hasCode ? () => setAsking(true) : create}>
            {status.hasCode ? "Create a new recovery code" : "Create recovery code"}
          </Button>
        )}
        <ErrorLine>{error}</ErrorLine>
      </div>
    </Card>
  );
}
