/*
 * Shows the counters of the shop and creates, blocks, replaces or deletes them. Every one of these
 * changes goes through one function, which runs it on the shared panel and then announces it to
 * the other panels. Blocking and unblocking happen at once, while replacing and deleting first
 * become a question and are sent only when it is confirmed. The list is read again on a timer and
 * listens for COUNTER_SETUP_CHANGED. The counter of the server PC is listed without buttons, so
 * none of these changes can be started for it here.
 */
import { MonitorCog, Plus, RefreshCw, Trash2 } from "lucide-react";
import { useState } from "react";
import { COUNTER_SETUP_CHANGED } from "../../../shared/bridge/counterChannel";
import type { OperationRequest } from "../../../shared/bridge/operations";
import type { ServerOperations, ShopCounter } from "../../../shared/bridge/serverOperations";
import { useEvery } from "../../core/useEvery";
import { Badge, Button, DangerQuestion, TextField } from "../../kit";
import { PanelForm } from "../panel/PanelForm";
import { PanelNote } from "../panel/PanelNote";
import { announceServerChange } from "../panel/serverChange";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";
import { LOOK_EVERY_MS, shortMachineId } from "./PendingCounters";

/**
 * The operations that change() accepts. Each name also serves as the name of the panel's action,
 * which is how "counterCreate" belongs to the form that sends it.
 */
type CounterChange = "counterCreate" | "counterSetBlocked" | "counterReplace" | "counterDelete";
/**
 * Only these two are asked about first. The whole counter is kept as it was at the click, so a
 * later read of the list does not alter the open question.
 */
type Question = { op: "counterReplace" | "counterDelete"; counter: ShopCounter };

/** The tills of the shop: each is created here first, then a PC is paired with it. */
export function ShopCounters() {
  const panel = usePanel({
    // An answer without counters becomes an empty list. An undefined state therefore means that
    // nothing has been read yet, and the text about no counters waits for a real answer.
    read: async () => (await dataOf(shopChannel().server({ op: "counterList" }))).counters ?? [],
    unavailable: "The counters could not be read. Refresh the list and retry.",
    unfinished: "Counter action could not complete. Refresh the list and retry.",
    hears: [COUNTER_SETUP_CHANGED],
  });
  useEvery(LOOK_EVERY_MS, panel.refreshQuietly);
  const [name, type] = useState("");
  // Undefined means that no question is open.
  const [question, ask] = useState<Question>();
  const counters = panel.state ?? [];
  const isBusy = panel.doing !== undefined;

  /** The cashiers' panel names the counters, too. */
  const change = async (request: OperationRequest<ServerOperations, CounterChange>) => {
    // The result is handed back to the caller, since create() needs to know whether the action
    // succeeded.
    const list = await panel.act(request.op, () => shopChannel().server(request));
    // The announcement waits for the action to end, but does not depend on its result.
    announceServerChange();
    return list;
  };
  const create = async () => {
    // The name is cleared only after success, so a failed attempt can be repeated without typing.
    // It is sent as typed; the trim in the form only keeps a blank name from being sent.
    if (await change({ op: "counterCreate", name })) type("");
  };
  return (
    <section aria-labelledby="shop-counters" className="grid gap-2 border-t border-line pt-3">
      <header className="flex items-center justify-between gap-3">
        <h3 id="shop-counters" className="font-semibold">
          Counters
        </h3>
        <Button size="sm" icon={RefreshCw} disabled={isBusy} onClick={panel.refresh}>
          Refresh
        </Button>
      </header>
      <p className="text-sm text-muted">
        A counter that is offline may keep selling until it reconnects. The server refuses it after it reconnects while
        blocked.
      </p>
      <PanelForm
        panel={panel}
        action="counterCreate"
        send="Create counter"
        icon={Plus}
        disabled={!name.trim()}
        onSend={create}
      >
        <TextField
          label="New counter name"
          hideLabel
          placeholder="New counter name"
          maxLength={64}
          value={name}
          onChange={type}
        />
      </PanelForm>
      {panel.state && counters.length === 0 && <p className="text-muted">No counters created yet.</p>}
      <ul className="grid gap-2 empty:hidden">
        {counters.map((counter) => (
          <li key={counter.counterId} className="flex flex-wrap items-center gap-2 rounded-lg bg-soft px-3 py-2">
            <div className="min-w-0 flex-1">
              <p className="truncate font-semibold">
                {counter.name}
                {counter.isServer && " · Server PC"}
              </p>
              <p className="text-sm text-muted">{placeOf(counter)}</p>
            </div>
            <CounterBadge counter={counter} />
            {!counter.isServer && (
              <CounterButtons
                counter={counter}
                isBusy={isBusy}
                onBlock={() => {
                  // The present enabled value is exactly the new blocked value: an active counter
                  // (enabled true) is sent blocked true, and a blocked one (enabled false) is sent
                  // blocked false.
                  const { counterId, enabled: blocked } = counter;
                  void change({ op: "counterSetBlocked", counterId, blocked });
                }}
                onAsk={(op) => ask({ op, counter })}
              />
            )}
          </li>
        ))}
      </ul>
      <PanelNote panel={panel} waiting="Working…" />
      {question && (
        <CounterQuestion
          {...question}
          onConfirm={() => {
            // The question closes before the request starts, so it cannot be confirmed twice. The
            // next line still reads it, because question is a constant of this render.
            ask(undefined);
            // The operation comes from the question, so one handler serves both replacing and
            // deleting.
            void change({ op: question.op, counterId: question.counter.counterId, confirmed: true });
          }}
          onCancel={() => ask(undefined)}
        />
      )}
    </section>
  );
}

/**
 * Being the server is tested first, so that counter never shows a PC id or the text about waiting
 * for a PC, whatever registered says.
 */
function placeOf({ isServer, registered, machineId }: ShopCounter): string {
  if (isServer) return "Server selling counter";
  return registered ? `Linked to PC ${shortMachineId(machineId)}` : "Created · waiting for a PC";
}

function CounterBadge({ counter: { enabled, replacementPending } }: { counter: ShopCounter }) {
  // A pending replacement comes before the other two states: a counter that is enabled and also
  // waits for its new PC shows this badge, not "Active".
  if (replacementPending) return <Badge tone="warn">Waiting for replacement PC</Badge>;
  return enabled ? <Badge tone="good">Active</Badge> : <Badge tone="bad">Blocked</Badge>;
}

interface ButtonsProps {
  counter: ShopCounter;
  isBusy: boolean;
  onBlock(): void;
  /**
   * The type follows Question, so a button can only ask for an operation that has a question to
   * show.
   */
  onAsk(op: Question["op"]): void;
}

/**
 * Whether a PC is registered decides the second button: with one it offers the replacement,
 * without one the deletion, never both. While a replacement is pending, an enabled and registered
 * counter shows "Block old PC" beside a disabled "Replacement pending", so the old PC can still be
 * blocked but a second replacement cannot be asked for.
 */
function CounterButtons({ counter, isBusy, onBlock, onAsk }: ButtonsProps) {
  const { enabled, registered, replacementPending } = counter;
  return (
    <>
      <Button size="sm" className="min-w-19" disabled={isBusy} onClick={onBlock}>
        {enabled ? "Block" : "Unblock"}
        {replacementPending && " old PC"}
      </Button>
      {registered ? (
        <Button
          size="sm"
          className="min-w-24"
          disabled={isBusy || replacementPending}
          onClick={() => onAsk("counterReplace")}
        >
          {replacementPending ? "Replacement pending" : "Replace PC"}
        </Button>
      ) : (
        <Button size="sm" className="min-w-24" disabled={isBusy} onClick={() => onAsk("counterDelete")}>
          Delete
        </Button>
      )}
    </>
  );
}

/**
 * The op picks the words and the icon. The rest, onConfirm and onCancel, is passed on unchanged,
 * so both questions are answered by the same handlers of ShopCounters.
 */
function CounterQuestion({ op, counter, ...answers }: Question & { onConfirm(): void; onCancel(): void }) {
  return op === "counterReplace" ? (
    <DangerQuestion
      icon={MonitorCog}
      title="Replace this counter's PC?"
      description={`Replace the PC linked to “${counter.name}”? Its existing sales stay in the shop history. Sync any unsent offline sales from the old PC first; those sales will not move automatically.`}
      action="Replace PC"
      {...answers}
    />
  ) : (
    <DangerQuestion
      icon={Trash2}
      title={`Delete “${counter.name}”?`}
      description="Its audit and sales history will be kept. Check that any unsent offline sales have been synced first."
      action="Delete"
      {...answers}
    />
  );
}
