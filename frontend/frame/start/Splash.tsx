/*
 * Draws the start screen from its props alone and keeps no state. The same layout serves waiting
 * and failure: whether onRetry is given decides which of the two it shows, and message and steps
 * fill in the words.
 */
import { Check, Dot } from "lucide-react";
import { APP_NAME } from "../../core/look/appName";
import { APP_TAGLINE } from "../../core/look/appRelease";
import { BrandLogo, Button } from "../../kit";

interface Props {
  message?: string;
  /**
   * The label is also the list key, so no two steps may share one.
   */
  steps?: readonly { label: string; complete: boolean }[];
  /** Given when the start has failed. */
  onRetry?(): void;
}

/** What stands in the window until the shop is there. */
export function Splash({ message = "Starting up...", steps = [], onRetry }: Props) {
  // The error text alone doesn't count as a failure. Without onRetry the dots and the moving part
  // of the bar stay, however the message reads; with it they go and the button comes.
  const hasFailed = onRetry !== undefined;
  return (
    <div role="status" aria-label={message} className="splash">
      <span className={hasFailed ? undefined : "splash-logo"}>
        <BrandLogo size={64} />
      </span>
      <div>
        <h1 className="text-2xl font-heavy tracking-tight">{APP_NAME}</h1>
        <p className="opacity-70">{APP_TAGLINE}</p>
      </div>
      {!hasFailed && (
        <span aria-hidden className="splash-dots">
          <span />
          <span />
          <span />
        </span>
      )}
      <div
        role="progressbar"
        aria-label="App loading"
        aria-valuetext={hasFailed ? "Loading stopped" : message}
        className="splash-bar"
      >
        {!hasFailed && <span />}
      </div>
      <ul>
        {steps.map(({ label, complete }) => (
          <li key={label} className="flex items-center gap-1.5">
            {complete ? <Check size={16} role="img" aria-label="Completed" /> : <Dot size={16} aria-hidden />}
            {label}
            {complete && " - complete"}
          </li>
        ))}
      </ul>
      <p className="max-w-96">{message}</p>
      {onRetry && (
        <Button variant="main" onClick={onRetry}>
          Try again
        </Button>
      )}
    </div>
  );
}
