import { useEffect, useEffectEvent, useState } from "react";
import { COUNTER_SETUP_CHANGED, type CounterAnswer, SHOP_SERVER_CHANGED } from "../../../shared/bridge/counterChannel";
import type { AvailableCounter, PairingOperations } from "../../../shared/bridge/pairingOperations";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { useEvery } from "../../core/useEvery";
import { dataOf, shopChannel } from "../panel/shopChannel";
import { usePanel } from "../panel/usePanel";
import { decisionText, EXPIRED, outcomeText, stageOf } from "./pairingText";

const LOOK_EVERY_MS = 3_000;
const LOOK_FOR_COUNTERS_MS = 5_000;

/**
 * Why somebody pairs a PC: it is new, the administrator does it in the settings, or it is a counter whose server is lost and
 * that goes on with another one.
 */
export type PairingPurpose = "new PC" | "settings" | "again";

async function readPairing(purpose: PairingPurpose) {
  const channel = shopChannel();
  const [known, counter, server] = await Promise.all([
    dataOf(channel.pairing({ op: "status" })),
    dataOf(channel.status()).catch(() => undefined),
    // A counter has no server of its own, and must not get one by being asked.
    purpose === "settings" ? dataOf(channel.server({ op: "status" })).catch(() => undefined) : undefined,
  ]);
  if (purpose === "again") return { view: known.again ?? {}, isPaired: false };
  return { view: known, isPaired: counter?.configured === true, ownServer: server?.url };
}

/** What the trusted server has for this PC. */
interface Offer {
  counters: readonly AvailableCounter[];
  /** Why there is nothing; none when no counter is free. */
  problem?: string;
  isAway?: boolean;
  isOtherShop?: boolean;
  ownCounter?: string;
  isEmpty?: boolean;
}

const readOffer = (): Promise<Offer> =>
  dataOf(shopChannel().pairing({ op: "available" })).then(
    ({ availableCounters = [], ...shop }) => ({ counters: availableCounters, ...shop }),
    (failure) => ({
      counters: [],
      problem: desktopMessage(failure, "The counters could not be read."),
      isAway: failure instanceof Refusal && failure.code === "NO_ANSWER",
    }),
  );

type Outcome = PairingOperations["begin"]["data"];

/** This PC's way to become a counter: where it stands, and its steps. The host keeps all of it. */
export function usePairing(purpose: PairingPurpose) {
  const panel = usePanel({
    read: () => readPairing(purpose),
    unavailable: "Pairing status is unavailable. Reopen Settings and retry.",
    unfinished: "Pairing action could not complete. Check the connection and retry.",
    hears: [SHOP_SERVER_CHANGED],
  });
  const { view = {}, isPaired = false, ownServer } = panel.state ?? {};
  const stage = stageOf(view);
  const [isAtIt, setAtIt] = useState(false);
  const { adminSignedIn, adminExpiresAt } = view;
  const needsServer = view.trusted === true && !isPaired;
  const [offer, setOffer] = useState<Offer>({ counters: [], problem: "" });
  useEvery(needsServer ? LOOK_FOR_COUNTERS_MS : null, readOffer, setOffer, view.url);
  const isAway = needsServer && offer.isAway === true;

  const decide = useEffectEvent((decision: PairingOperations["checkApproval"]["data"] | undefined) => {
    if (!decision || decision.status === "pending" || panel.doing) return;
    panel.say(decisionText(decision));
    void panel.refreshQuietly();
  });
  useEvery(
    stage.isAsking ? LOOK_EVERY_MS : null,
    () => dataOf(shopChannel().pairing({ op: "checkApproval" })).catch(() => undefined),
    decide,
  );

  const expire = useEffectEvent(() => {
    panel.say(EXPIRED);
    void panel.refreshQuietly();
  });
  useEffect(() => {
    if (!adminSignedIn || !adminExpiresAt) return;
    const timer = setTimeout(expire, Date.parse(adminExpiresAt) - Date.now());
    return () => clearTimeout(timer);
  }, [adminSignedIn, adminExpiresAt]);

  return {
    panel,
    view,
    isPaired,
    /** The address of the server that runs on this very PC. */
    ownServer,
    offer,
    /** The trusted server doesn't answer: it may have another address now. */
    isAway,
    ...stage,
    isConnecting: stage.isConnecting || isAway,
    /** Somebody is pairing this PC, and goes on with the next step as soon as it is there. */
    isAtIt: isAtIt && panel.doing === undefined,
    /** Takes a step of the pairing, and tells the other panels when it was the last one. */
    async take<Data extends Outcome>(name: string, ask: () => Promise<CounterAnswer<Data>>, said = outcomeText) {
      setAtIt(true);
      const outcome = await panel.act(name, ask, said);
      if (outcome?.phase === "complete" && !outcome.reconciliationRequired) {
        window.dispatchEvent(new Event(COUNTER_SETUP_CHANGED));
      }
      return outcome;
    },
  };
}

export type Pairing = ReturnType<typeof usePairing>;
