/*
 * Offers a PC the pairing panel on request, and turns to a prompt to sign in again once the parent
 * says it has joined. The panel's last step dispatches a window event, which calls onJoined; the
 * parent then has to pass hasJoined as true, which takes the panel away.
 */
import { Network } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import { Button, FormSection } from "../../kit";
import { SignInAnew } from "../panel/SignInAnew";
import { CounterPairingPanel } from "./CounterPairingPanel";

/** On a single PC whose shop goes on at a new server PC: it sells for it, with all that it has. */
export function JoinShop({ hasJoined, onJoined }: { hasJoined: boolean; onJoined(): void }) {
  // Stays true after joining, so the button that opens the panel doesn't come back.
  const [isOpen, open] = useState(false);
  const hear = useEffectEvent(onJoined);
  useEffect(() => {
    // Hears the event only once the panel was opened here, so a pairing completed elsewhere in the
    // window before that doesn't call onJoined.
    if (!isOpen) return;
    window.addEventListener(COUNTER_SETUP_CHANGED, hear);
    return () => window.removeEventListener(COUNTER_SETUP_CHANGED, hear);
  }, [isOpen]);

  return (
    <FormSection icon={Network} title="Use this PC as a counter">
      {hasJoined ? (
        <SignInAnew>
          This PC is a counter of the shop now. Log out, and sign in with an account that the administrator makes on the
          server PC, under “Shop users”.
        </SignInAnew>
      ) : (
        <p className="text-muted">
          Is another PC the shop's server now? This one can sell for it. Cash bills that the shop lacks come in by
          themselves. What else it lacks is named there, to be entered again.
        </p>
      )}
      {isOpen && !hasJoined && <CounterPairingPanel purpose="new PC" />}
      {!isOpen && (
        <Button className="justify-self-start" onClick={() => open(true)}>
          Connect to the shop server
        </Button>
      )}
    </FormSection>
  );
}
