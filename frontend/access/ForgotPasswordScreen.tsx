/*
 * Guides someone who cannot sign in: everyone but the administrator is told to ask the
 * administrator, who in turn gets a recovery flow through the desktop bridge. That flow is a small
 * state machine: it starts at "loading", moves to "support" if a request is pending or otherwise
 * to "code", and reaches "done" after a successful reset. While a request is shown, its status is
 * asked for again at intervals until it is approved.
 */
import { LifeBuoy } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import type { PasswordReset, RecoveryMethods, RecoveryRequestStatus } from "../../shared/bridge/recoveryMethods";
import { Button, Spinner } from "../frame/kit";
import { ErrorLine, NewPassword, recoveryErrorMessage, ScreenHeader } from "./dialogKit";
import { RecoveryRequestView, type ShownRequest } from "./RecoveryRequestView";
import { BackButton, CodeField, Notice, PasswordChanged } from "./recoveryPieces";
import { useAction } from "./useAction";

/**
 * Twenty seconds between two status questions while the request view is open.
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
 * The rest object leave holds onBack and onDone, which AdminRecovery needs without the role. A
 * missing role gets the same advice as a staff role.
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

/**
 * "code" takes a recovery or reset code, "lost" offers to send a request, and "support" follows a
 * request already sent.
 */
type View = "loading" | "code" | "lost" | "support" | "done";

/**
 * Throws when the bridge is absent, so call it inside an action given to run, where the failure
 * can become the form's error. The background status reads use optional chaining instead and stay
 * silent.
 */
function recovery(): RecoveryMethods["adminRecovery"] {
  const channel = window.posDesktop?.adminRecovery;
  if (!channel) throw new Error("Available in the desktop app.");
  return channel;
}

function AdminRecovery({ onBack, onDone }: Omit<Props, "role">) {
  const [view, setView] = useState<View>("loading");
  const [isPending, setPending] = useState(false);
  const [request, setRequest] = useState<ShownRequest | null>(null);
  const [isJustSent, setJustSent] = useState(false);
  const [code, setCode] = useState("");
  const [username, setUsername] = useState("");
  const { busy, error, setError, run } = useAction(recoveryErrorMessage);

  // The views share one error, so it is cleared on switching; otherwise a failed request would
  // still show its message above the code field.
  const show = (next: View) => {
    setError("");
    setView(next);
  };

  // A status of "none" means there is no request to follow: the stored one is dropped and the
  // screen returns to code entry. The empty dependency list keeps this function, and so askStatus,
  // stable; otherwise the opening effect below would run again on each render.
  const takeStatus = useCallback((status: RecoveryRequestStatus) => {
    setRequest(status.status === "none" ? null : status);
    if (status.status !== "none") return;
    setPending(false);
    setView("code");
  }, []);
  /** What could not be read stays as it was shown. */
  const askStatus = useCallback(async () => {
    // A failed read gives null and an absent bridge gives undefined; both skip takeStatus.
    const status = await window.posDesktop?.adminRecovery?.supportStatus().catch(() => null);
    if (status) takeStatus(status);
  }, [takeStatus]);

  useEffect(() => {
    // Set to false on cleanup, so an answer to the pending question that arrives after leaving the
    // screen changes nothing.
    let isShown = true;
    const open = async () => {
      // Failure counts as no pending request, which leads to code entry instead of leaving the
      // screen at "loading".
      const pending = await window.posDesktop?.adminRecovery?.hasPendingSupport().catch(() => false);
      if (!isShown) return;
      setPending(pending === true);
      // The view changes before the status is read, so the request view must cope with a null
      // request for a moment.
      setView(pending ? "support" : "code");
      if (pending) await askStatus();
    };
    void open();
    return () => {
      isShown = false;
    };
  }, [askStatus]);

  useEffect(() => {
    // Polling needs a loaded request and ends once it is approved. A rejected one is still asked
    // about.
    if (view !== "support" || !request || request.status === "approved") return;
    // Because request is a dependency, a newly stored status clears this timer and starts another;
    // a failed read leaves the running one in place.
    const timer = setInterval(askStatus, ASK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [view, request, askStatus]);

  // Shared by both ways of resetting, by code and by approved request. The reset is passed as a
  // function so that it starts inside run, and an exception from recovery() is caught up in that
  // action.
  const resetBy = (reset: () => Promise<PasswordReset>) =>
    run(async () => {
      const answer = await reset();
      if (!answer?.ok) return;
      // The username comes from the answer, since this screen never asks for it; it is shown at
      // the end and handed to onDone.
      setUsername(answer.username);
      setPending(false);
      setCode("");
      setView("done");
    });

  const resetWithCode = (password: string) => {
    // Trimming serves only the test for blankness; the code itself is sent as typed.
    if (!code.trim()) return setError("Enter your recovery code or the reset code from our team.");
    void resetBy(() => recovery().reset({ code, password }));
  };

  const sendRequest = () =>
    run(async () => {
      await recovery().requestSupport({});
      // Must come before the three lines below: on "none" takeStatus clears the pending flag and
      // selects "code", and the later calls then settle on "support".
      takeStatus(await recovery().supportStatus());
      setPending(true);
      setView("support");
      setJustSent(true);
    });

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
        onReset={(input) => resetBy(() => recovery().applySupport(input))}
        onCheck={() => run(askStatus)}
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
  // Remaining view: code entry. With a request pending, the link to send another is hidden and
  // Back returns to that request; otherwise Back leaves for the sign-in page.
  return (
    <div className="grid gap-4">
      <ScreenHeader
        title="Reset administrator password"
        text="Enter the recovery code you saved (for example on paper), or the reset code our team sent you, then choose a new password. Shop data is not changed."
      />
      <CodeField value={code} onChange={setCode} />
      <ErrorLine>{error}</ErrorLine>
      <NewPassword busy={busy} submitLabel="Save new password" onAccept={resetWithCode} />
      {!isPending && (
        <div className="border-t border-line pt-3 text-muted">
          <p>
            Cannot find your recovery code? If this month's request is already used, call or WhatsApp our team: they can
            send you a reset code to paste above.
          </p>
          <button type="button" onClick={() => show("lost")} className="mt-1 font-semibold text-accent hover:underline">
            I lost my recovery code
          </button>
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
