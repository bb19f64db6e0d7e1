/*
 * Leads through setting up the shop server and then runs it: save the settings, prepare the owner,
 * start. One panel reads the status and is handed to the parts that act on the server, so they
 * share its running action and its messages; the two counter lists have panels of their own. The
 * status decides what can be seen: the settings appear after the first read, the owner form once
 * the server is configured, and the counters while it runs. With setupOnly the start, the counters
 * and the database updates are left out, and with upgrade the Windows service, the lost shop and
 * the old import.
 */
import { Play, RefreshCw, Server, Square } from "lucide-react";
import { useState } from "react";
import { SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import type { ServerPhase, ServerStatus } from "../../../shared/bridge/serverOperations";
import { FormSection } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { PanelButton } from "../panel/PanelButton";
import { PanelNote } from "../panel/PanelNote";
import { announceServerChange } from "../panel/serverChange";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { useLead } from "../panel/useLead";
import { type Panel, usePanel } from "../panel/usePanel";
import { LegacyPosImport } from "./LegacyPosImport";
import { LostShop } from "./LostShop";
import { OwnerForm } from "./OwnerForm";
import { PendingCounters } from "./PendingCounters";
import { ServerSettingsForm } from "./ServerSettingsForm";
import { ShopCounters } from "./ShopCounters";
import { isAtRest, isAtWork } from "./serverForms";

/**
 * The Record type demands words for every phase, so a phase added to ServerPhase does not compile
 * until it has a text here.
 */
const PHASES: Record<ServerPhase, string> = {
  stopped: "Stopped",
  running: "Running",
  starting: "Starting",
  stopping: "Stopping",
  provisioning: "Preparing initial owner",
  failed: "Needs review",
  disposed: "Closing",
};

interface Props {
  /** For a single PC on its way to a server, which has no old backup to bring in. */
  upgrade?: boolean;
  /** The server is started later. */
  setupOnly?: boolean;
  /**
   * Handed to the owner form as its username; empty when the caller knows none.
   */
  ownerUsername?: string;
}

/** Sets up and runs the shop server of this PC, and says which PCs may sell for the shop. */
export function ShopServerSetup({ upgrade = false, setupOnly = false, ownerUsername = "" }: Props) {
  const panel = usePanel({
    read: () => dataOf(shopChannel().server({ op: "status" })),
    unavailable: "Server status is unavailable. Refresh and retry.",
    unfinished: "Server action could not complete. Refresh status and retry.",
    hears: [SHOP_SERVER_CHANGED],
  });
  // Set by the first save and not set back here; it marks the owner form as the next step. It is
  // kept in this component because the settings form is mounted anew when the revision changes and
  // would lose it.
  const [isSavedNow, setSavedNow] = useState(false);
  // Until the first read the parts get an empty status: no phase, not configured, so Start is
  // disabled and the owner form is hidden. The settings form waits for panel.state itself, since
  // settingsOf({}) would look like a new server with the built-in database.
  const status = panel.state ?? {};
  const isRunning = status.phase === "running";
  // The key of the settings form is the revision, or "new" before there is one, so React discards
  // half-typed fields when other settings arrive. The old import is available only at rest and
  // without autoStart.
  return (
    <FormSection id={SECTIONS.server} icon={Server} title="Shop server" className="scroll-mt-2.5">
      {!upgrade && <WindowsService panel={panel} status={status} />}
      <p className="text-muted">
        {setupOnly
          ? "Save the settings, then prepare the initial owner. The server starts later, in the last step."
          : "Save the settings, prepare the initial owner, then start the private HTTPS service."}{" "}
        The built-in shop database is created on this PC automatically.
      </p>
      {!setupOnly && <StatusRow panel={panel} status={status} isNext={upgrade} />}
      {status.error && (
        <div className="text-warn">
          <p>Review the last server action before retrying.</p>
          <p className="text-sm wrap-anywhere">{status.error}</p>
        </div>
      )}
      {!setupOnly && isRunning && (
        <>
          <PendingCounters />
          <ShopCounters />
        </>
      )}
      {!setupOnly && status.configured && <DatabaseUpdates panel={panel} status={status} />}
      {!upgrade && status.configured && (
        <>
          <LostShop />
          <LegacyPosImport available={isAtRest(status) && !status.autoStart} />
        </>
      )}
      {panel.state && (
        <ServerSettingsForm
          key={status.revision ?? "new"}
          panel={panel}
          status={status}
          onFirstSave={() => setSavedNow(true)}
        />
      )}
      {status.configured && (
        <OwnerForm
          panel={panel}
          isBlocked={isAtWork(status)}
          username={ownerUsername}
          isTypedTwice={upgrade}
          startsLater={setupOnly}
          isNext={isSavedNow}
        />
      )}
      <PanelNote panel={panel} waiting="Waiting for the current server action…" />
    </FormSection>
  );
}

interface PartProps {
  panel: Panel<ServerStatus>;
  status: ServerStatus;
}

/**
 * Offers the one step that fits the present state: installing the service or removing it.
 */
function WindowsService({ panel, status: { windowsService, autoStart, phase, configured } }: PartProps) {
  // Nothing is shown while the status is still unread, nor where the service is unavailable.
  if (!windowsService || windowsService === "unavailable") return null;
  const isInstalled = windowsService === "installed";
  // One value is both the operation sent and the name of the button's action, so the two cannot
  // drift apart.
  const op = isInstalled ? "serviceRemove" : "serviceInstall";
  // The text is chosen from the state before the action. When installing, a PC that is already
  // configured is told to start the server, and any other to enter its settings first.
  const done = isInstalled
    ? "Windows service removed. Protected shop data was kept."
    : configured
      ? "Windows service installed. It goes on with the database and certificate settings of this PC: start the server."
      : "Windows service installed. Enter the database and certificate settings for the service, then start it.";
  // Removing is not held back by the phase. Installing is possible when the server is stopped, has
  // failed or has no phase yet, and is disabled in phases such as "running" or "starting".
  return (
    <div className="flex flex-wrap items-center gap-3 rounded-lg bg-soft px-3.5 py-3">
      <div className="min-w-0 flex-1">
        <p className="font-semibold">Windows service: {isInstalled ? "Installed" : "Not installed"}</p>
        <p className="text-sm text-muted">
          {isInstalled
            ? `The server runs in the background, even when Kavro POS is closed${autoStart ? ", and starts with Windows" : ""}. Keep this PC switched on and prevent sleep.`
            : "Install the service on the shop server PC so counters keep working when Kavro POS is closed. Windows will ask for administrator permission."}
        </p>
      </div>
      <PanelButton
        panel={panel}
        action={op}
        disabled={!isInstalled && phase !== undefined && !isAtRest({ phase })}
        onClick={async () => {
          await panel.act(op, () => shopChannel().server({ op }), done);
          announceServerChange();
        }}
      >
        {isInstalled ? "Remove Windows service" : "Install as Windows service"}
      </PanelButton>
    </div>
  );
}

function StatusRow({ panel, status, isNext }: PartProps & { isNext: boolean }) {
  const { phase, url, missingAddress, configured, autoStart } = status;
  // The strict comparison turns a missing configured into false. A configured server can be
  // started when it is stopped or has failed, but not while it is starting, stopping or running.
  const canStart = configured === true && !isAtWork(status);
  // The Start button takes the lead only when starting is the next step, is possible and nothing
  // else is under way.
  const lead = useLead<HTMLButtonElement>(isNext && canStart && panel.doing === undefined);
  // Start and stop differ only in the op, which is sent, names the action for the matching button
  // and picks the word in the message.
  const turn = async (op: "start" | "stop") => {
    await panel.act(op, () => shopChannel().server({ op }), `Shop server ${op === "start" ? "started" : "stopped"}.`);
    announceServerChange();
  };
  // With autoStart set, Stop is offered even in the phase "stopped". The flag matters elsewhere,
  // too: the database updates and the old import stay disabled as long as it is set.
  const canStop = autoStart || phase === "running" || phase === "failed";
  // A missingAddress takes the place of the listening address, so an address that new counters
  // cannot use is not shown as a good one.
  return (
    <div className="flex flex-wrap items-center gap-2">
      <div className="min-w-0 flex-1">
        <p className="font-semibold">Status: {phase ? PHASES[phase] : "Loading"}</p>
        {url && !missingAddress && <p className="text-sm break-all text-muted">Listening at: {url}</p>}
        {missingAddress && (
          <p className="text-sm text-bad">
            New counters can't connect at {missingAddress}: the shop certificate doesn't name this address.
          </p>
        )}
      </div>
      <PanelButton panel={panel} action="status" icon={RefreshCw} onClick={panel.refresh}>
        Refresh status
      </PanelButton>
      <PanelButton panel={panel} action="stop" icon={Square} disabled={!canStop} onClick={() => turn("stop")}>
        Stop server
      </PanelButton>
      <PanelButton
        panel={panel}
        action="start"
        ref={lead}
        icon={Play}
        variant={isNext && canStart ? "main" : "secondary"}
        disabled={!canStart}
        onClick={() => turn("start")}
      >
        Start server
      </PanelButton>
    </div>
  );
}

/**
 * The button needs a server known to be at rest. isAtRest is stricter here than a negated
 * isAtWork: without a phase both are false, so the update stays disabled until the phase is known.
 */
function DatabaseUpdates({ panel, status }: PartProps) {
  const update = async () => {
    // The message is made from the answer: an applied list of "a" and "b" gives "Shop database
    // updated: a, b.", while an empty or missing list says that the database is already current.
    await panel.act(
      "upgradeSchema",
      () => shopChannel().server({ op: "upgradeSchema" }),
      ({ applied = [] }) =>
        applied.length > 0 ? `Shop database updated: ${applied.join(", ")}.` : "Shop database is already current.",
    );
    announceServerChange();
  };
  return (
    <div className="flex flex-wrap items-center gap-3">
      <p className="min-w-0 flex-1 text-sm text-muted">
        For a shop server from an earlier app version, apply additive database updates while stopped before importing. A
        new shop server needs none.
      </p>
      <PanelButton
        panel={panel}
        action="upgradeSchema"
        disabled={status.autoStart || !isAtRest(status)}
        onClick={update}
      >
        Apply shop database updates
      </PanelButton>
    </div>
  );
}
