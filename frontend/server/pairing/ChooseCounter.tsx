/*
 * Lists the counters on offer and sends a request for approval for the selected one. The list and
 * the request function come from the pairing object of the parent; just the selection is kept
 * here. It is checked against the current list in each render, so the list may change at any time.
 */
import { useState } from "react";
import { SelectField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import type { Pairing } from "./usePairing";

/**
 * Shown when the list is empty and the offer names no problem of its own.
 */
const NO_COUNTER =
  "Ask the shop administrator to create or unblock a counter on the server PC first. Was this PC a counter there, or does it take the place of one? “Replace PC” frees that.";

/** Which of the shop's counters this PC shall be. One that is created meanwhile on the server PC appears by itself. */
export function ChooseCounter({ pairing: { panel, offer, ownServer, take, isAtIt } }: { pairing: Pairing }) {
  const { counters, problem } = offer;
  // What the user picked, which may have left the list since; use counterId for everything that is
  // shown or sent.
  const [chosen, choose] = useState("");
  // Keeps the pick while it is on offer and otherwise takes the first counter. With A and B on
  // offer and B picked, B is sent; if B disappears, the field falls back to A. An empty list gives
  // no id, which locks the form.
  const counterId = (counters.find((each) => each.counterId === chosen) ?? counters[0])?.counterId ?? "";
  // Waits for a counter to choose, so nobody is led to a form that can't be sent yet.
  const lead = useLead<HTMLDivElement>(isAtIt && counterId !== "");

  // The last function gives the message after the request. The hint to show the code is left out
  // when the server is this PC's own.
  const ask = () =>
    take(
      "requestApproval",
      () => shopChannel().pairing({ op: "requestApproval", counterId }),
      () => (ownServer ? "" : "Show this code to the administrator. They approve it on the server PC."),
    );
  return (
    <div ref={lead} className="grid gap-2">
      <PanelForm
        panel={panel}
        action="requestApproval"
        send="Ask the administrator for approval"
        variant="main"
        disabled={!counterId || offer.isEmpty}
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
