/*
 * Lists the PCs that ask to become counters and lets someone approve one with its code or decline
 * it. A read joins the server's pending requests with this PC's own pairing status, so the row of
 * this very PC can arrive with its code filled in. The list is read again on a timer, and one
 * panel is shared by the rows: while an action runs in one of them, the code fields of the others
 * are disabled too. A row keeps only the typed text as its own state.
 */
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import type { PairingRequest } from "../../../shared/bridge/serverOperations";
import { formatTime } from "../../core/text/format";
import { useEvery } from "../../core/useEvery";
import { Button, TextField } from "../../kit";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import { type Panel, usePanel } from "../panel/usePanel";

/** The counters' PCs are elsewhere, and nothing tells this one what they have done. */
export const LOOK_EVERY_MS = 5_000;
/**
 * Typed text is cut to this length and approval refuses anything shorter, so a typed code has
 * exactly six digits.
 */
const CODE_LENGTH = 6;

interface Waiting extends PairingRequest {
  /** What the PC shows, when it is this one. */
  ownCode?: string;
}

/**
 * Both questions are sent together. If the pending requests fail, the whole read fails; if only
 * this PC's own status fails, the list still comes, just without a filled-in code.
 */
async function readWaiting(): Promise<Waiting[]> {
  const channel = shopChannel();
  const [{ requests = [] }, own] = await Promise.all([
    dataOf(channel.server({ op: "pairingPending" })),
    dataOf(channel.pairing({ op: "status" })).catch(() => undefined),
  ]);
  // With an approvalCounterId of "till-2", a request for "till-1" passes through untouched and the
  // one for "till-2" is copied with ownCode added.
  return requests.map((request) =>
    request.counterId === own?.approvalCounterId ? { ...request, ownCode: own.approvalCode } : request,
  );
}

/** The PCs that ask to become counters. Whoever approves one types the code that it shows. */
export function PendingCounters() {
  const panel = usePanel({
    read: readWaiting,
    unavailable: "The waiting counters could not be read. Refresh and try again.",
    unfinished: "The request could not be decided. Refresh and try again.",
  });
  useEvery(LOOK_EVERY_MS, panel.refreshQuietly);
  const requests = panel.state ?? [];
  return (
    <section aria-labelledby="pending-counters" className="grid gap-2 border-t border-line pt-3">
      <header className="flex items-center justify-between gap-3">
        <h3 id="pending-counters" className="font-semibold">
          Counters waiting for approval
        </h3>
        <Button size="sm" icon={RefreshCw} disabled={panel.doing !== undefined} onClick={panel.refresh}>
          Refresh
        </Button>
      </header>
      {requests.length === 0 && (
        <p className="text-muted">
          No counter is waiting. On the new counter, ask for approval under “Pair this counter”: on its first screen, or
          in Settings → System. A counter whose server is lost asks by “Connect again” on its sign-in page.
        </p>
      )}
      <ul className="grid gap-2 empty:hidden">
        {requests.map((request) => (
          <RequestRow key={request.requestId} panel={panel} request={request} />
        ))}
      </ul>
      <PanelNote panel={panel} waiting="Working…" />
    </section>
  );
}

/** The end of a PC's id is enough to tell two of them apart. */
export const shortMachineId = (id = "") => id.slice(-12);

interface RowProps {
  /**
   * The panel of the whole list, not of this row, which is why actions carry the requestId in
   * their names.
   */
  panel: Panel<Waiting[]>;
  request: Waiting;
}

function RequestRow({ panel, request }: RowProps) {
  const { requestId, counterId, counterName, machineId, wasServer, createdAt, ownCode } = request;
  // Undefined means that nobody has typed yet. An emptied field is "" instead, and ?? keeps it, so
  // a filled-in code that someone deletes does not come back.
  const [typed, type] = useState<string>();
  // The code of this very PC stands in another panel, often out of sight.
  const code = typed ?? ownCode ?? "";
  // Only the row that knows its own code, the request of this PC, asks for the lead.
  const lead = useLead<HTMLLIElement>(ownCode !== undefined);
  const approve = async () => {
    // The button is disabled for the same reason; this check holds for whatever way the form is
    // submitted.
    if (code.length < CODE_LENGTH) return;
    // The code constant belongs to this render, so the request below still sends what was entered.
    // The field stays "" afterwards, even where ownCode exists, so another attempt has to be
    // typed.
    type("");
    // The action name matches the action prop of this row's Approve button, and the requestId in
    // it tells the rows apart.
    await panel.act(
      `approve ${requestId}`,
      () => shopChannel().server({ op: "pairingApprove", requestId, code }),
      `Counter “${counterId}” approved. It can continue pairing now.`,
    );
  };
  // Declining needs no code, so its button does not depend on the typed text.
  const decline = () =>
    panel.act(
      `decline ${requestId}`,
      () => shopChannel().server({ op: "pairingReject", requestId }),
      `Counter “${counterId}” declined.`,
    );
  return (
    <li ref={lead}>
      <form
        className="flex flex-wrap items-center gap-2 rounded-lg bg-soft px-3 py-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void approve();
        }}
      >
        <div className="min-w-0 flex-1">
          <p className="truncate font-semibold">{counterName || counterId}</p>
          <p className="text-sm text-muted">
            PC {shortMachineId(machineId)} · asked {formatTime(new Date(createdAt))}
          </p>
          {wasServer && (
            <p className="text-sm text-warn">
              It says that it was the server PC: approved, it also hands over employees, salaries and attendance.
            </p>
          )}
        </div>
        <div className="w-28">
          <TextField
            label={`Code shown on ${counterId}`}
            hideLabel
            placeholder="Code"
            inputMode="numeric"
            disabled={panel.doing !== undefined}
            value={code}
            onChange={(text) => type(text.replace(/\D/g, "").slice(0, CODE_LENGTH))}
          />
        </div>
        <PanelButton
          panel={panel}
          action={`approve ${requestId}`}
          type="submit"
          variant="main"
          disabled={code.length < CODE_LENGTH}
        >
          Approve
        </PanelButton>
        <PanelButton panel={panel} action={`decline ${requestId}`} onClick={decline}>
          Decline
        </PanelButton>
      </form>
    </li>
  );
}
