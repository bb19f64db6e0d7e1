/*
 * Shows an administrator the state of a request to the support team and offers what fits it. An
 * approved request gets a password form; any other gets its answer, a field for a pasted reset
 * code and a button to ask again. The parent owns the request, the error and the calls to the
 * host, and this view only reports through callbacks. A pasted code is the one input kept here,
 * and it travels up together with the new password.
 */
import { CircleCheck, Clock } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import type { RecoveryRequestStatus } from "../../../shared/bridge/recoveryMethods";
import { dayInPakistan } from "../../../shared/day/dayInPakistan";
import { APP_NAME } from "../../core/look/appName";
import { Button, ConfirmationCard, ErrorLine, Spinner, TextAreaField } from "../../kit";
import { ScreenHeader } from "../signIn/ScreenHeader";
import { NewPassword } from "./NewPassword";
import { MAX_RECOVERY_CODE_INPUT_LENGTH } from "./recoveryChannel";

/**
 * Leaves out "none", which the parent turns into null, so the components below can rely on a
 * request number and the other details.
 */
export type ShownRequest = Exclude<RecoveryRequestStatus, { status: "none" }>;

interface Props {
  /** Nothing until its status is known. */
  request: ShownRequest | null;
  /**
   * Disables or marks the buttons while one of the parent's actions runs, so a reset and a check
   * do not overlap.
   */
  busy: boolean;
  error: string;
  /**
   * True from sending a request until its notice is closed.
   */
  isJustSent: boolean;
  /** The notice of the new request was closed. */
  onSeen(): void;
  /**
   * The code is given only when one was pasted. For an approved request the password goes alone.
   */
  onReset(input: { password: string; code?: string }): void;
  onCheck(): void;
  onUseCode(): void;
  back: ReactNode;
}

/** This PC's request to the support team: what has become of it, and the new password once it is approved. */
export function RecoveryRequestView({ request, busy, error, isJustSent, onSeen, ...actions }: Props) {
  return (
    <div className="grid gap-4">
      <ScreenHeader
        title="Your recovery request"
        text="You can send only one recovery request per calendar month, including rejected requests. Check the response here."
      />
      {request ? <RequestDetails request={request} /> : <Spinner label="Loading" />}
      {request?.status === "approved" && (
        <>
          <p className="font-semibold text-good">Approved by our team. Set the new password now (within 30 minutes).</p>
          <NewPassword
            busy={busy}
            submitLabel="Save new password"
            onAccept={(password) => actions.onReset({ password })}
          />
        </>
      )}
      {request && request.status !== "approved" && (
        <>
          <Answer request={request} />
          <PastedCode busy={busy} onReset={actions.onReset} />
          <Button disabled={busy} onClick={actions.onCheck}>
            Check again
          </Button>
        </>
      )}
      <ErrorLine>{error}</ErrorLine>
      <p className="text-muted">
        Found your recovery code?{" "}
        <Button variant="link" onClick={actions.onUseCode}>
          Use it instead
        </Button>
      </p>
      {actions.back}
      {isJustSent && request && <SentNotice request={request} onClose={onSeen} />}
    </div>
  );
}

/**
 * The next allowance is shown as a day in Pakistan and not in UTC. For example, 2026-03-31T19:00Z
 * is midnight at UTC+5, so it already belongs to 1 April there.
 */
function RequestDetails({ request: { requestNumber, nextRequestAt, machineId } }: { request: ShownRequest }) {
  return (
    <dl className="grid gap-1 rounded-lg bg-soft p-3">
      <Detail label="Request number:">
        <span className="font-mono">{requestNumber}</span>
      </Detail>
      <Detail label="Next monthly allowance:">{dayInPakistan(nextRequestAt)}</Detail>
      <Detail label="Machine ID:">
        <span className="font-mono break-all">{machineId}</span>
      </Detail>
    </dl>
  );
}

function Detail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap gap-x-1.5">
      <dt className="text-muted">{label}</dt>
      <dd className="font-semibold">{children}</dd>
    </div>
  );
}

/**
 * Rejected and expired return first, and what is left is a request still waiting. Its spinner
 * tells a request that has not left this PC from one that the team has yet to answer. A rejection
 * without a reason falls back to "contact our team."
 */
function Answer({ request }: { request: ShownRequest }) {
  if (request.status === "rejected") return <p>Rejected: {request.reason || "contact our team."}</p>;
  if (request.status === "expired") return <p>The approval expired. Contact our team for help.</p>;
  return (
    <Spinner
      label={
        request.offline
          ? "No internet. The request is sent as soon as the PC is online."
          : "Waiting for our team. Call or WhatsApp us with the request number."
      }
    />
  );
}

/**
 * Lets a reset code be used while the request itself is not approved, for example when the team
 * sent the code by another way. The text is kept here, apart from the code typed in the parent's
 * code view, and goes up only when the password form accepts.
 */
function PastedCode({ busy, onReset }: Pick<Props, "busy" | "onReset">) {
  const [code, setCode] = useState("");
  return (
    <details className="rounded-lg border border-line p-3">
      <summary className="font-semibold">Our team sent a reset code?</summary>
      <div className="mt-3 grid gap-3">
        <TextAreaField
          label="Reset code"
          spellCheck={false}
          maxLength={MAX_RECOVERY_CODE_INPUT_LENGTH}
          placeholder="Paste the code that starts with KRC-"
          value={code}
          onChange={setCode}
          className="font-mono"
        />
        <NewPassword busy={busy} submitLabel="Save new password" onAccept={(password) => onReset({ code, password })} />
      </div>
    </details>
  );
}

/**
 * Title, icon and both paragraphs follow the same offline mark, so they cannot contradict each
 * other. Only a request that was really sent comes with the words that the program may be closed,
 * since a saved one goes out while it is open.
 */
function SentNotice({ request: { requestNumber, offline }, onClose }: { request: ShownRequest; onClose(): void }) {
  // Given to the card as its focus target, so that the OK button is the one focused.
  const understood = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title={offline ? "Request saved" : "Request sent"}
      icon={offline ? Clock : CircleCheck}
      tone="info"
      focusRef={understood}
      onCancel={onClose}
      actions={
        <Button ref={understood} variant="main" onClick={onClose}>
          OK
        </Button>
      }
    >
      <p>
        Your recovery request <b>{requestNumber}</b>{" "}
        {offline
          ? `is saved, but not sent: this PC has no internet. It goes out while ${APP_NAME} is open, as soon as this PC is online.`
          : "has been sent to our team."}{" "}
        After verification, our team will send the recovery key to the shop owner on the registered phone number or
        email address. You can send only one request per calendar month, even if it is rejected.
      </p>
      <p>
        {!offline && `You can close ${APP_NAME}. `}Click <b>Forgot Password?</b> again any time to see{" "}
        {offline ? "whether it was sent" : "the answer here"}.
      </p>
    </ConfirmationCard>
  );
}
