import { Network } from "lucide-react";
import { FormSection } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { CounterPairingPanel } from "./CounterPairingPanel";

/** The pairing within the settings: on the server PC it connects that PC's own counter. */
export function CounterPairing() {
  return (
    <FormSection id={SECTIONS.pairing} icon={Network} title="Pair this counter" className="scroll-mt-2.5">
      <CounterPairingPanel />
    </FormSection>
  );
}
