/*
 * Leads someone who cannot sign in to a new password. Other roles are only told to ask their
 * administrator, while an administrator moves between views: enter a code, ask the support team,
 * follow that request, done. The first view depends on whether the host reports a pending request.
 * Both kinds of reset go through one helper that ends in the "done" view, and a status read by the
 * timer or by hand goes through one function that can send the administrator back to the code
 * view.
 */
import { LifeBuoy, UserRound } from "lucide-react";
import { useEffect, useState } from "react";
import type { PasswordReset, RecoveryRequestStatus } from "../../../shared/bridge/recoveryMethods";
import { useEvery } from "../../core/useEvery";
import { Button, ErrorLine, Spinner, useAction } from "../../kit";
import { ScreenHeader } from "../signIn/ScreenHeader";
import { NewPassword } from "./NewPassword";
import { RecoveryRequestView, type ShownRequest } from "./RecoveryRequestView";
import { askRecovery, RECOVERY_FAILED } from "./recoveryChannel";
import { BackButton, CodeField, Notice, PasswordChanged } from "./recoveryPieces";

/**
 * Time between two automatic looks at the support team's answer.
 */
const ASK_AGAIN_MS = 20_000;

interface Props {
  /** The role chosen on the sign-in page. Only the administrator can do something here. */
  role: string | undefined;
  onBack(): void;
  /** After a reset, with the username to sign in with. */
  onDone(username: string): void;
}

/**
 * The rest object carries onBack and onDone, so the administrator's part takes them without the
 * role.
 */
export function ForgotPasswordScreen({ role, ...leave }: Props) {
  if (role === "admin") return <AdminRecovery {...leave} />;
  return (
    <div className="grid gap-4">
      <ScreenHeader title="Forgot password?" text="Your administrator can help you sign in again." />
      <Notice icon={LifeBuoy} title="Ask your administrator">
        Forgot your username or password? Your administrator sees your username and can reset your password in Settings
        → User Management.
      </Notice>
      <BackButton onClick={leave.onBack}>← Back to sign in</BackButton>
    </div>
  );
}

/** Whoever made the shop server knows the account from before it best. */
function OwnerUsername() {
  const [username, setUsername] = useState<string | null>(null);
  useEffect(() => {
    // A failure leaves the name at null and the box is simply not drawn: the hint is optional and
    // must not block the reset.
    askRecovery((channel) => channel.ownerUsername()).then(setUsername, () => undefined);
  }, []);
  if (!username) return null;
  return (
    <p className="flex gap-2.5 rounded-lg bg-soft p-3">
      <UserRound size={18} className="mt-px flex-none text-accent" aria-hidden />
      <span className="min-w-0">
        Your username on the shop server: <b className="break-all select-all">{username}</b>
      </span>
    </p>
  );
}

/**
 * "loading" lasts until the host says whether a request is pending, "lost" offers to send a
 * request, and "support" follows one that was sent.
 */
type View = "loading" | "code" | "lost" | "support" | "done";

function AdminRecovery({ onBack, onDone }: Omit<Props, "role">) {
  const [view, setView] = useState<View>("loading");
  // True while a request is open. The code view then hides the offer to send another, and its back
  // button leads to the request instead of the sign-in page.
  const [isPending, setPending] = useState(false);
  // Stays null until a status has been read, even when isPending is already true.
  const [request, setRequest] = useState<ShownRequest | null>(null);
  const [isJustSent, setJustSent] = useState(false);
  const [code, setCode] = useState("");
  const [username, setUsername] = useState("");
  const { busy, error, setError, run } = useAction(RECOVERY_FAILED);

  // The views share one error, so it is cleared on the way; otherwise a failed reset would still
  // be shown in the next view.
  const show = (next: View) => {
    setError("");
    setView(next);
  };

  useEffect(() => {
    let isShown = true;
    const open = (pending: boolean) => {
      if (!isShown) return;
      setPending(pending);
      setView(pending ? "support" : "code");
    };
    // When the question itself fails, the code view opens, since a recovery code can be entered
    // without knowing about any request. The flag keeps a late answer from changing a screen that
    // was already left.
    askRecovery((channel) => channel.hasPendingSupport()).then(open, () => open(false));
    return () => {
      isShown = false;
    };
  }, []);

  // "none" means that there is no request to follow: the request is emptied, the pending mark
  // removed and the code view opened. Any other status only replaces the details shown.
  const takeStatus = (status: RecoveryRequestStatus | null) => {
    // What could not be read stays as it was shown.
    if (!status) return;
    setRequest(status.status === "none" ? null : status);
    if (status.status !== "none") return;
    setPending(false);
    setView("code");
  };
  // Only "approved" stops the asking. A rejected or expired request is still asked about, and so
  // is one whose status is not read yet, because undefined differs from "approved" too.
  const isWaiting = view === "support" && request?.status !== "approved";
  // A failure becomes null, which takeStatus ignores, so a lost connection does not wipe the
  // details on screen.
  const askStatus = () => askRecovery((channel) => channel.supportStatus()).catch(() => null);
  useEvery(isWaiting ? ASK_AGAIN_MS : null, askStatus, takeStatus);

  // Shared by the typed code and the approved request. The username comes from the answer and is
  // what the "done" view shows and hands to onDone. The used code is emptied.
  const resetBy = (reset: () => Promise<PasswordReset>) =>
    run(async () => {
      const answer = await reset();
      if (!answer?.ok) return;
      setUsername(answer.username);
      setPending(false);
      setCode("");
      setView("done");
    });

  const resetWithCode = (password: string) => {
    // A code of spaces only, such as "   ", is stopped here before the host is asked. A code that
    // passes is sent exactly as typed.
    if (!code.trim()) return setError("Enter your recovery code or the reset code from our team.");
    void resetBy(() => askRecovery((channel) => channel.reset({ code, password })));
  };

  const sendRequest = () =>
    run(async () => {
      // The view changes only after the host has accepted the request. If it refuses, the "lost"
      // view stays with the error and the button can be pressed again.
      await askRecovery((channel) => channel.requestSupport({}));
      setPending(true);
      setView("support");
      setJustSent(true);
    });

  // From here each view returns on its own, and "code" is what remains at the end.
  if (view === "loading") return <Spinner label="Loading" />;
  if (view === "done") return <PasswordChanged username={username} onSignIn={() => onDone(username)} />;
  if (view === "support") {
    return (
      <RecoveryRequestView
        request={request}
        busy={busy}
        error={error}
        isJustSent={isJustSent}
        onSeen={() => setJustSent(false)}
        onReset={(input) => resetBy(() => askRecovery((channel) => channel.applySupport(input)))}
        onCheck={() => run(async () => takeStatus(await askStatus()))}
        onUseCode={() => show("code")}
        back={<BackButton onClick={onBack}>← Back to sign in</BackButton>}
      />
    );
  }
  if (view === "lost") {
    return (
      <div className="grid gap-4">
        <ScreenHeader
          title="Ask our team for a reset"
          text="Use this only if the recovery code is lost. You can send only one request per calendar month, even if it is rejected. Our team will verify the shop owner before approving."
        />
        <Notice title="One request per month">
          <p>
            Your request will be sent to our support team. After verification, the recovery key will be sent to the shop
            owner on the registered phone number or email address.
          </p>
          <p className="mt-2">
            A rejected request also counts. You cannot send another request until next month (Pakistan time).
          </p>
        </Notice>
        <ErrorLine>{error}</ErrorLine>
        <Button variant="main" busy={busy} onClick={sendRequest}>
          {busy ? "Sending…" : "Send recovery request"}
        </Button>
        <BackButton onClick={() => show("code")}>← Back</BackButton>
      </div>
    );
  }
  return (
    <div className="grid gap-4">
      <ScreenHeader
        title="Reset administrator password"
        text="Enter the recovery code you saved (for example on paper), or the reset code our team sent you, then choose a new password. Shop data is not changed."
      />
      <OwnerUsername />
      <CodeField value={code} onChange={setCode} />
      <ErrorLine>{error}</ErrorLine>
      <NewPassword busy={busy} submitLabel="Save new password" onAccept={resetWithCode} />
      {!isPending && (
        <div className="border-t border-line pt-3 text-muted">
          <p>
            Cannot find your recovery code? If this month's request is already used, call or WhatsApp our team: they can
            send you a reset code to paste above.
          </p>
          <Button variant="link" className="mt-1" onClick={() => show("lost")}>
            I lost my recovery code
          </Button>
        </div>
      )}
      {isPending ? (
        <BackButton onClick={() => show("support")}>← Back</BackButton>
      ) : (
        <BackButton onClick={onBack}>← Back to sign in</BackButton>
      )}
    </div>
  );
}
