/*
 * Shows the pairing panel as a page of its own and tells its parent when the PC has become a
 * counter. The panel dispatches a window event once its last step is complete; this page hears it,
 * asks the host how things stand, and calls onPaired only if the host says the counter is
 * configured.
 */
import { ArrowLeft, Network } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import { Button } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { StartPage } from "../StartPage";
import { CounterPairingPanel } from "./CounterPairingPanel";

interface Props {
  /** This PC is a counter of a shop. */
  onPaired(): void;
  onChangeRole(): void;
}

/** The first screen of an additional counter, until it belongs to a shop. */
export function CounterFirstRun({ onPaired, onChangeRole }: Props) {
  // The event is only a cue, the host's answer decides. A failed status call, or a window without
  // posCounter, leaves the answer undefined, and the page stays.
  const openWhenPaired = useEffectEvent(async () => {
    const answer = await window.posCounter?.status().catch(() => undefined);
    if (answer?.ok && answer.data.configured) onPaired();
  });
  // Listens once for as long as the page stands: the effect event reads the latest onPaired, so
  // the empty list leaves nothing stale.
  useEffect(() => {
    const hear = () => void openWhenPaired();
    window.addEventListener(COUNTER_SETUP_CHANGED, hear);
    return () => window.removeEventListener(COUNTER_SETUP_CHANGED, hear);
  }, []);

  return (
    <StartPage
      narrow
      action={
        <Button icon={ArrowLeft} onClick={onChangeRole}>
          Change how this PC is used
        </Button>
      }
    >
      <section id={SECTIONS.pairing} aria-label="Pair this counter" className="card overflow-hidden">
        <header className="flex items-center gap-3.5 bg-(image:--theme-gradient) px-5 py-3.5 text-white">
          <Network size={22} className="flex-none" aria-hidden />
          <div>
            <h1 className="text-xl font-heavy tracking-tight">Connect this counter</h1>
            <p>Make sure the shop server is running on the main PC.</p>
          </div>
        </header>
        <div className="grid gap-3.5 px-5 py-4">
          <CounterPairingPanel purpose="new PC" />
          <p className="text-sm text-muted">No administrator password is typed on this PC.</p>
        </div>
      </section>
    </StartPage>
  );
}
