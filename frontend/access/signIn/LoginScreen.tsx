/*
 * Builds the sign-in page from two things: what this PC is among a shop's counters, and how far
 * the person has come. useCounterStatus asks the bridge, and LoginPanel is mounted only once there
 * is an answer, because it fixes its first role and step from it. From there LoginPanel moves
 * between choosing a role, typing the credentials, replacing a temporary password and recovery,
 * and leaves for "/" after success. A counter cut off from its server gets ServerAway below the
 * panel, and connecting again takes the place of both.
 */
import { lazy, type ReactNode, Suspense, useEffect, useState } from "react";
import { useNavigate } from "react-router";
import type { CounterStatus } from "../../../shared/bridge/counterChannel";
import { isLongAway } from "../../../shared/bridge/lostServerOperations";
import { useAuth } from "../../core/auth";
import { APP_NAME } from "../../core/look/appName";
import { APP_TAGLINE, APP_VERSION, APP_YEAR } from "../../core/look/appRelease";
import { getRememberedLogin, saveRememberedLogin } from "../../core/settings";
import { useEvery } from "../../core/useEvery";
import { Badge, BrandLogo, Button, ErrorLine, useAction } from "../../kit";
import { ForgotPasswordScreen } from "../recovery/ForgotPasswordScreen";
import { NewPassword } from "../recovery/NewPassword";
import { useUsers } from "../useUsers";
import { CredentialsStep } from "./CredentialsStep";
import { HeroPanel } from "./HeroPanel";
import { LoginUpdatePrompt } from "./LoginUpdatePrompt";
import { type LoginRole, offeredRoles } from "./loginRoles";
import { RoleStep } from "./RoleStep";
import { ScreenHeader } from "./ScreenHeader";
import { SignedOutNote } from "./SignedOutNote";
import type { Credentials } from "./SignInForm";

/**
 * Long enough to see that it worked: the form says "Login successful" until this has passed.
 */
const SUCCESS_SHOWN_MS = 400;
const LOOK_FOR_SERVER_MS = 3_000;

/**
 * Fetched when it is first drawn, so the sign-in page starts without it. React's lazy wants a
 * module with a default export, hence the wrapping of the named one; the two below do the same.
 * Each needs a Suspense around it.
 */
const ConnectAgain = lazy(async () => {
  const { ConnectAgain } = await import("../../server/pairing/ConnectAgain");
  return { default: ConnectAgain };
});

const FormerCounterNote = lazy(async () => {
  const { FormerCounterNote } = await import("../../server/lost/FormerCounterNote");
  return { default: FormerCounterNote };
});

const LostServer = lazy(async () => {
  const { LostServer } = await import("../../server/lost/LostServer");
  return { default: LostServer };
});

interface Props {
  /** An announcement over the whole width. */
  top?: ReactNode;
  /** An announcement that takes the place of the panel beside the form on a wide window. */
  side?: ReactNode;
  /** The same one, above the form on a narrow window. */
  above?: ReactNode;
}

/** The page on which everybody starts: who they are, and their password. */
export function LoginScreen({ top, side, above }: Props) {
  const [counter, lookAgain] = useCounterStatus();
  // Counts only together with isCutOff: as soon as a status says that the server is back, the
  // sign-in panel returns, even in the middle of connecting.
  const [isConnecting, connect] = useState(false);
  const isCutOff = counter?.isCutOff === true;
  return (
    <div className="flex min-h-dvh flex-col">
      <LoginUpdatePrompt />
      {top}
      <div className="flex flex-1">
        {side || <HeroPanel logo={<BrandLogo size={40} />} />}
        <main className="flex min-w-0 flex-1 flex-col items-center justify-center gap-6 bg-card px-6 py-8">
          {above}
          <div className="flex items-center gap-3 lg:hidden">
            <BrandLogo size={40} />
            <div>
              <p className="text-lg font-strong">{APP_NAME}</p>
              <p className="text-muted">{APP_TAGLINE}</p>
            </div>
          </div>
          {/* A counter asks other people for their names: nobody types before it is known what this PC is. */}
          {isCutOff && isConnecting ? (
            <div className="w-full max-w-lg">
              <Suspense>
                <ConnectAgain
                  onEnd={() => {
                    // Asks for the status now and not at the next round, so that the note about
                    // the missing server can go soon after a successful connection.
                    lookAgain();
                    connect(false);
                  }}
                />
              </Suspense>
            </div>
          ) : (
            <>
              <div className="w-full max-w-sm">
                <SignedOutNote />
                {counter !== undefined && <LoginPanel counter={counter} />}
              </div>
              {isCutOff && <ServerAway counter={counter} onConnect={() => connect(true)} />}
              {/* The administrator of a PC with a shop of its own finds it in the settings. */}
              {counter?.former && counter.configured && !counter.isServerPc && (
                <div className="w-full max-w-lg">
                  <Suspense>
                    <FormerCounterNote former={counter.former} />
                  </Suspense>
                </div>
              )}
            </>
          )}
        </main>
      </div>
      <Footer />
    </div>
  );
}

/** Whoever has signed in here before sells on for cash. */
function ServerAway({ counter, onConnect }: { counter: CounterStatus; onConnect(): void }) {
  // A status may come without this time. Then nobody can say how long the server has been away,
  // and the short note below stands in for LostServer.
  const { awaySince } = counter;
  if (awaySince !== undefined && isLongAway(counter, Date.now())) {
    return (
      <div className="w-full max-w-lg">
        <Suspense>
          <LostServer since={awaySince} onConnect={onConnect} />
        </Suspense>
      </div>
    );
  }
  return (
    <div
      role="status"
      className="grid w-full max-w-sm justify-items-start gap-1 rounded-lg bg-warn-soft px-3 py-2 text-warn"
    >
      <p>No shop server answers this counter. Cash sales go on. Is the shop on another PC now, or back from a copy?</p>
      <Button variant="link" onClick={onConnect}>
        Connect again
      </Button>
    </div>
  );
}

function Footer() {
  // Read once when the footer mounts; the badge doesn't follow the network after that.
  const [online] = useState(() => navigator.onLine);
  return (
    <footer className="flex items-center gap-2 border-t border-line bg-card px-4 py-2 text-muted">
      <BrandLogo size={16} />
      <span className="font-semibold">{APP_NAME}</span>
      <span className="hidden sm:inline">· {APP_TAGLINE}</span>
      <span className="ml-auto hidden sm:inline">
        <Badge tone={online ? "good" : "neutral"}>{online ? "Online" : "Offline"}</Badge>
      </span>
      <span className="max-sm:ml-auto">
        {APP_YEAR} {APP_NAME} v{APP_VERSION}
      </span>
    </footer>
  );
}

type Step = "role" | "credentials" | "change" | "forgot";

/**
 * Takes the remembered login of this role but empties the password, so that a typed one isn't
 * carried over to another role.
 */
const rememberedFor = (role: LoginRole | null): Credentials => ({ ...getRememberedLogin(role?.key), password: "" });

function LoginPanel({ counter }: { counter: CounterStatus | null }) {
  const { loginAsync, completePasswordChange } = useAuth();
  const navigate = useNavigate();
  const roles = offeredRoles(counter, useUsers());

  // With exactly one role on offer the choice is skipped and the credentials open at once. These
  // initial values are worked out once, at mounting, so a list of roles that changes later doesn't
  // move anybody to another step.
  const [role, setRole] = useState(() => (roles.length === 1 ? (roles[0] ?? null) : null));
  const [credentials, setCredentials] = useState(() => rememberedFor(role));
  const [step, setStep] = useState<Step>(role ? "credentials" : "role");
  const [progress, setProgress] = useState<"typing" | "signing-in" | "signed-in">("typing");
  const [error, setError] = useState("");

  // Drops the error with the change of view, so that a message about a failed sign-in isn't still
  // there on coming back.
  const show = (next: Step) => {
    setError("");
    setStep(next);
  };
  // Replaces the whole form, not just the role. A username handed in wins over the remembered one:
  // with "ali" remembered and "sana" given, the form shows "sana"; with none given, "ali" stays.
  const selectRole = (next: LoginRole | null, username?: string) => {
    setRole(next);
    setCredentials({ ...rememberedFor(next), ...(username && { username }) });
  };

  // Leaves from an effect so that the timer is cleared if the panel goes away first. Replacing the
  // history entry keeps the back button from returning to the sign-in.
  useEffect(() => {
    if (progress !== "signed-in") return;
    const leave = setTimeout(() => navigate("/", { replace: true }), SUCCESS_SHOWN_MS);
    return () => clearTimeout(leave);
  }, [progress, navigate]);

  // Not waited for, and a failure is dropped: whoever has the right password gets in even if the
  // preference can't be stored.
  const keepPreference = () =>
    void saveRememberedLogin(credentials.remember, credentials.username.trim(), role?.key).catch(() => undefined);

  const signIn = async () => {
    const { username, password } = credentials;
    // The form can be submitted by Enter as well, so the conditions are checked here again, and a
    // second submit during a running one ends here. The username counts without its outer spaces,
    // as it is sent; the password is taken exactly as typed.
    if (!role || !username.trim() || !password || progress !== "typing") return;
    setError("");
    setProgress("signing-in");
    const outcome = await loginAsync(username.trim(), password, role.key);
    // Besides true there are three other answers to handle: "change" for a temporary password, an
    // object with its own failure text, and a falsy value, which gets the general message.
    if (outcome === true) {
      keepPreference();
      return setProgress("signed-in");
    }
    setProgress("typing");
    // Only the password goes; the username and the tick stay for the next try.
    setCredentials((typed) => ({ ...typed, password: "" }));
    if (outcome === "change") show("change");
    else setError(outcome ? outcome.failure : "Invalid username or password for this role.");
  };

  const change = useAction("The password could not be saved.");
  const changePassword = (password: string) =>
    change.run(async () => {
      // If this rejects, the two steps after it are skipped: no preference is stored, and the
      // person stays on this view, where the error of the action is drawn.
      await completePasswordChange(password);
      keepPreference();
      navigate("/", { replace: true });
    });

  // The shop's administrator has nobody to ask.
  if (step === "forgot" && counter?.configured && role?.key !== "admin") {
    // Reached on a PC that belongs to a shop, by a cashier for example. Everybody else who forgot
    // a password falls through to the recovery below.
    return (
      <div className="grid gap-4">
        <p>Ask the shop administrator to set a temporary password for your account.</p>
        <Button onClick={() => show("credentials")}>Back to sign in</Button>
      </div>
    );
  }
  if (step === "forgot") {
    return (
      <ForgotPasswordScreen
        role={role?.key}
        onBack={() => show("credentials")}
        onDone={(username) => {
          // Recovery ends with the administrator's role, whichever was chosen before. Should the
          // list not have it, the role becomes null and the choice of roles appears, although the
          // step is "credentials".
          selectRole(roles.find(({ key }) => key === "admin") ?? null, username);
          show("credentials");
        }}
      />
    );
  }
  if (step === "change") {
    return (
      <div className="grid gap-4">
        <ScreenHeader
          title="Choose your own password"
          text="Your administrator gave you a temporary password. Set a new one that only you know."
        />
        <NewPassword autoFocus busy={change.busy} submitLabel="Save and sign in" onAccept={changePassword} />
        <ErrorLine>{change.error}</ErrorLine>
        <Button variant="quiet" onClick={() => show("credentials")}>
          ← Back to sign in
        </Button>
      </div>
    );
  }
  if (step === "role" || !role) {
    return (
      <RoleStep
        roles={roles}
        onSelect={(selected) => {
          selectRole(selected);
          show("credentials");
        }}
      />
    );
  }
  // Keyed by the role, so that another role gets a fresh form, which decides its first focus from
  // that role's remembered username.
  return (
    <CredentialsStep
      key={role.key}
      role={role}
      credentials={credentials}
      onChange={(changes) => {
        setError("");
        setCredentials((typed) => ({ ...typed, ...changes }));
      }}
      progress={progress}
      error={error}
      onSubmit={signIn}
      onForgot={() => show("forgot")}
      onChangeRole={roles.length > 1 ? () => show("role") : undefined}
    />
  );
}

/**
 * How this PC belongs to a shop with several counters: null when it doesn't, nothing until that is known. With it comes what
 * looks again at once.
 */
function useCounterStatus(): [CounterStatus | null | undefined, () => void] {
  // Without the bridge the answer is null at once, so the panel isn't held back for a status that
  // would never come.
  const [status, setStatus] = useState<CounterStatus | null | undefined>(() => (window.posCounter ? undefined : null));
  // Goes on asking only while the answer matters: before the first one, and later on a configured
  // PC that isn't the server itself. With null, an unconfigured PC or the server PC, useEvery gets
  // null for its interval.
  const canLoseServer = status === undefined || (status?.configured && !status.isServerPc);
  const ask = async () => {
    // A rejected call and an answer that isn't ok both end as null, which the caller below takes
    // as "nothing learned".
    const answer = await window.posCounter?.status().catch(() => undefined);
    return answer?.ok ? answer.data : null;
  };
  // A failed round keeps what was known: a configured status followed by null stays as it is. Only
  // if nothing was ever known does undefined become null, and then the panel opens as on a PC
  // without counters.
  const lookAgain = useEvery(canLoseServer ? LOOK_FOR_SERVER_MS : null, ask, (known) =>
    setStatus((before) => known ?? before ?? null),
  );
  return [status, lookAgain];
}
