import { ArrowLeft } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import { showToast } from "../../core/showToast";
import { Button } from "../../kit";
import { CounterPairingPanel } from "./CounterPairingPanel";

const CONNECTED = "Connected. This counter hands over what only it has, then it copies the shop. Sign in to go on.";

/** Says that this PC is a counter of another server now, and ends its way there. */
export function useConnected(onEnd: () => void): void {
  const end = useEffectEvent(() => {
    showToast.success(CONNECTED);
    onEnd();
  });
  useEffect(() => {
    const hear = () => end();
    window.addEventListener(COUNTER_SETUP_CHANGED, hear);
    return () => window.removeEventListener(COUNTER_SETUP_CHANGED, hear);
  }, []);
}

/** The way of a counter whose server is lost to the one that has the shop now. */
export function ConnectAgain({ onEnd }: { onEnd(): void }) {
  useConnected(onEnd);
  return (
    <section aria-labelledby="connect-again" className="grid gap-3.5">
      <header>
        <h1 id="connect-again" className="page-title">
          Connect again
        </h1>
        <p className="mt-1 text-muted text-pretty">
          Is the shop on another PC now? Connect this counter to it. Until the administrator approves it there, nothing
          changes here, and this counter goes on with its own server should that answer.
        </p>
      </header>
      <CounterPairingPanel purpose="again" />
      <Button variant="quiet" icon={ArrowLeft} onClick={onEnd}>
        Back to sign in
      </Button>
    </section>
  );
}
