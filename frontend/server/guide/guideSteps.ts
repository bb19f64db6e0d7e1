/*
 * Turns a snapshot of this PC's server, certificate, counter and administrator into the ordered
 * list of setup steps. It is plain computation without requests or stored state, so the same
 * snapshot gives the same list. Each step gets its state from one fact, and its button from the
 * facts that must hold before it can be done. A button either names a section to go to or an
 * operation to run; the caller carries that out.
 */
import type { CertificateStatus, ServerStatus } from "../../../shared/bridge/serverOperations";

/** The sections of the page in which the steps are done. */
export const SECTIONS = {
  server: "shop-server-setup",
  owner: "shop-server-owner",
  certificate: "shop-server-certificate",
  pairing: "counter-pairing",
  lostShop: "lost-shop",
  oldShop: "old-shop-data",
} as const;

/**
 * The first two come as the bridge reports them, and their fields may still be unset; the flags
 * are already settled to true or false by the caller.
 */
export interface ServerPcState {
  server: ServerStatus;
  certificate: CertificateStatus;
  /** This PC's own counter is paired. */
  isPaired: boolean;
  /** The shop server has its administrator. */
  hasOwner: boolean;
  /** The counter that this PC was, whose shop is still to come in. */
  former?: string;
}

/** What the button of a step does: leads to the section where it is done, or does it. */
export type StepButton =
  | { text: string; section: (typeof SECTIONS)[keyof typeof SECTIONS] }
  | { text: string; op: "serviceInstall" | "start" };

/**
 * The button may be false so that a step can write "condition && button"; a row then shows none.
 */
export interface GuideStep {
  title: string;
  text: string;
  state: "Done" | "Not needed" | "To do";
  button?: StepButton | false;
}

/**
 * Covers two of the three states. "Not needed" is set by hand, where a step can't apply.
 */
const doneWhen = (isDone: boolean) => (isDone ? "Done" : "To do");
/**
 * For the steps whose section stays reachable after they are done; the others drop their button
 * then.
 */
const openOrReview = (isDone: boolean) => (isDone ? "Review" : "Open this step");

/** Where the counters find the server. */
export function counterAddress({ server, certificate }: Pick<ServerPcState, "server" | "certificate">) {
  return certificate.host && server.port ? `https://${certificate.host}:${server.port}/` : undefined;
}

/**
 * Has no done state: the step is in the list as long as a former counter is reported and vanishes
 * with it. The button waits until it is ready, which the caller defines as database settings saved
 * and an administrator present.
 */
const bringBack = (former: string, isReady: boolean): GuideStep => ({
  title: "Bring the shop back",
  text: `The backup of “${former}” has the whole shop, and what no .kvrodb copy has: its own latest bills. This PC is “${former}” again then.`,
  state: "To do",
  button: isReady && { text: "Open this step", section: SECTIONS.oldShop },
});

/** How a PC becomes the shop's server, and how far this one is. */
export function guideSteps({ server, certificate, isPaired, hasOwner, former }: ServerPcState): readonly GuideStep[] {
  // May be undefined. The first step then falls back to "unknown", which shows "Checking…" and
  // offers no button.
  const { windowsService } = server;
  // Compared strictly, so a value that isn't reported counts as not configured and keeps the later
  // steps locked.
  const isConfigured = server.configured === true;
  const isCertified = certificate.configured === true;
  const isRunning = server.phase === "running";
  const address = counterAddress({ server, certificate });
  const service =
    "Counters keep working while Kavro POS is closed on this PC. Windows asks for administrator permission.";
  // The order is part of the meaning, as the guide highlights the first step to do. Its note on
  // signing in anew also speaks of "step 3", the administrator account, so nothing may be put
  // before that without changing the note. On a PC with the service absent and nothing set up, all
  // six steps are to do, and the service, database and certificate steps have buttons. A former
  // counter adds a seventh, in fifth place.
  return [
    {
      title: "Run the shop server in the background",
      text: {
        unknown: "Checking…",
        unavailable: "Not available in this build; the server runs inside Kavro POS.",
        absent: service,
        installed: service,
      }[windowsService ?? "unknown"],
      state: windowsService === "unavailable" ? "Not needed" : doneWhen(windowsService === "installed"),
      button: windowsService === "absent" && { text: "Install background service", op: "serviceInstall" },
    },
    {
      title: "Database settings",
      text: "The built-in shop database is created on this PC.",
      state: doneWhen(isConfigured),
      button: { text: openOrReview(isConfigured), section: SECTIONS.server },
    },
    {
      title: "Shop administrator account",
      text: "Create the administrator account on the shop server (at least 6 characters). It signs in only on this PC.",
      state: doneWhen(hasOwner),
      button: isConfigured && !hasOwner && { text: "Open this step", section: SECTIONS.owner },
    },
    {
      title: "Shop certificate",
      text: certificate.comparisonCode
        ? `Counters must show the code ${certificate.comparisonCode}.`
        : "Made for this PC's network address. Counters compare its code.",
      state: doneWhen(isCertified),
      button: { text: openOrReview(isCertified), section: SECTIONS.certificate },
    },
    ...(former ? [bringBack(former, isConfigured && hasOwner)] : []),
    {
      title: "Start the shop server",
      text: address ? `Counters connect to ${address}` : "Starts after the steps above are done.",
      state: doneWhen(isRunning),
      button: !isRunning && isConfigured && isCertified && { text: "Start shop server", op: "start" },
    },
    {
      title: "Connect this PC's own counter",
      text: address
        ? `So this PC can also sell: use address ${address}, then approve this PC's own request below.`
        : "So this PC can also sell, once the server is running.",
      state: doneWhen(isPaired),
      button: isRunning && !isPaired && { text: "Open this step", section: SECTIONS.pairing },
    },
  ];
}
