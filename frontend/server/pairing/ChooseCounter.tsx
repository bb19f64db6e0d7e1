import { useState } from "react";
import type { AvailableCounter } from "../../../shared/bridge/pairingOperations";
import { desktopMessage } from "../../core/desktopMessage";
import { useEvery } from "../../core/useEvery";
import { SelectField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import type { Pairing } from "./usePairing";

const LOOK_EVERY_MS = 5_000;
const NO_COUNTER = "Ask the shop administrator to create or unblock a counter on the server PC first.";

type Offer = { counters: readonly AvailableCounter[]; problem?: string };

const readOffer = (): Promise<Offer> =>
  dataOf(shopChannel().pairing({ op: "available" })).then(
    ({ availableCounters = [] }) => ({ counters: availableCounters }),
    (failure) => ({ counters: [], problem: desktopMessage(failure, NO_COUNTER) }),
  );

/** Which of the shop's counters this PC shall be. One that is created meanwhile on the server PC appears by itself. */
export function ChooseCounter({ pairing: { panel, view, take, isAtIt } }: { pairing: Pairing }) {
  const [{ counters, problem }, setOffer] = useState<Offer>({ counters: [], problem: "" });
  const [chosen, choose] = useState("");
  useEvery(LOOK_EVERY_MS, readOffer, setOffer, view.url);
  const counterId = (counters.find((each) => each.counterId === chosen) ?? counters[0])?.counterId ?? "";
  const lead = useLead<HTMLDivElement>(isAtIt && counterId !== "");

  const ask = () =>
    take(
      "requestApproval",
      () => shopChannel().pairing({ op: "requestApproval", counterId }),
      () => "Show this code to the administrator. They approve it on the server PC.",
    );
  return (
    <div ref={lead} className="grid gap-2">
      <PanelForm
        panel={panel}
        action="requestApproval"
        send="Ask the administrator for approval"
        variant="main"
        disabled={!counterId}
        onSend={ask}
      >
        <SelectField
          label="Counter created on the server PC"
          disabled={counters.length === 0}
          value={counterId}
          onChange={choose}
        >
          {counters.length === 0 && <option value="">No available counter</option>}
          {counters.map((each) => (
            <option key={each.counterId} value={each.counterId}>
              {each.name}
            </option>
          ))}
        </SelectField>
      </PanelForm>
      {counters.length === 0 && <p className="text-muted empty:hidden">{problem ?? NO_COUNTER}</p>}
    </div>
  );
}
