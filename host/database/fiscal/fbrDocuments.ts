/*
 * Binds the shop's FBR settings and its fiscal documents to the reads and writes of the store.
 * Settings text passes through the credentials on its way in and is shown as the profile, while
 * the queue key is answered from the queue and refuses writes. New sales and returns reach
 * queue.capture by two routes: watch, which looks at a patch first and at its answers afterwards,
 * and keepShared. The paired flag switches both routes off.
 */
import type { FbrStatus } from "../../../shared/bridge/fbrChannel";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { ValueKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import type { FbrConfig } from "../../../shared/sale/fbrSettings";
import { settingOf } from "../../../shared/settings/settingOf";
import type { SecretProtection } from "../../protectSecret";
import { type Patch, recordsIn, wholeList } from "../engine/changes";
import type { FiscalRecords, RepositoryCore } from "../engine/core";
import { isRecord, parseOrNull } from "../engine/jsonValues";
import { uniqueReturns } from "../families/returns";
import { isStored, storedRecord } from "../guards/store";
import { createFbrCredentials } from "./fbrCredentials";
import { createFbrQueue } from "./fbrQueue";

const SETTINGS_KEY = "pos_fbr_settings" satisfies ValueKey;
const QUEUE_KEY: ValueKey = "pos_fbr_queue";

/**
 * The shop's fiscal side: the FBR token never leaves the host, and while FBR is on, every new sale and return is kept as
 * a fiscal document in the transaction that stores it.
 */
export function createFiscalRecords(core: RepositoryCore, protection?: SecretProtection): FiscalRecords {
  const credentials = createFbrCredentials(core.connection, protection);
  const queue = createFbrQueue(core.connection, core.clock);
  // This flag and the warning live in memory alone, so a new instance starts unpaired and without
  // a warning.
  let paired = false;
  let warning: string | undefined;

  // Text that holds no record counts as empty settings, so profile() has an object to work on
  // either way.
  const storedSettings = (): Partial<FbrConfig> => {
    const stored = parseOrNull(core.get(SETTINGS_KEY));
    return isRecord(stored) ? stored : {};
  };
  const profile = () => settingOf(SETTINGS_KEY, storedSettings());
  const queueEntries = () => queue.entries(parseOrNull(core.get(QUEUE_KEY)));

  function protectedSettings(text: string): string {
    const sent = parseOrNull(text);
    if (!isRecord(sent)) throw new Refusal("Check the FBR settings.");
    if (sent.enabled && paired) {
      throw new Refusal("Configure FBR on the authoritative shop server. Counter submission is disabled.");
    }
    // The profile stored so far goes along with the sent settings. The warning is cleared only
    // after protect has returned, so a throw there leaves it standing.
    const kept = JSON.stringify(credentials.protect(sent, profile()));
    warning = undefined;
    return kept;
  }

  const save = (settings: string) => core.transaction(() => core.write(SETTINGS_KEY, settings));

  /** Earlier versions kept the token readable. Where it cannot be protected now, the shop must open all the same. */
  function takeOver(settings: string): void {
    try {
      save(settings);
    } catch {
      warning =
        "The legacy FBR token could not be protected. It has not been exposed. Retry on this PC before configuring FBR.";
    }
  }

  function captureSale(id: string, current: FbrConfig): void {
    const document = storedRecord(core, "pos_completed_orders", id);
    if (document) queue.capture({ kind: "sale", profile: current, document });
  }

  function captureReturn(document: SaleReturn, current: FbrConfig): void {
    const saleId = document.originalOrderId;
    // A return follows the settings of its sale. If sale 7 was captured and FBR was then switched
    // off, the credit note for 7 still gets the sale's enabled profile. A return of an uncaptured
    // sale falls back to the current profile, and capture does nothing when that is disabled.
    const original = saleId ? storedRecord(core, "pos_completed_orders", saleId) : null;
    queue.capture({ kind: "credit_note", profile: queue.profileOfSale(saleId) ?? current, document, original });
  }

  /** The returns of a patch that the store doesn't have yet, as they were sent. */
  function newReturns({ changes, sets }: Patch): SaleReturn[] {
    const writtenWhole = uniqueReturns(wholeList(sets, "pos_returns")) as SaleReturn[];
    // This has to run before the patch is stored: afterwards isStored would hold for these returns
    // and none would be left.
    return [...writtenWhole, ...recordsIn(changes, "pos_returns")].filter(
      ({ id }) => !isStored(core, "pos_returns", id),
    );
  }

  function status(): FbrStatus {
    return { settings: profile(), queue: queueEntries(), paired, ready: false, ...(warning ? { warning } : {}) };
  }

  return {
    initialize() {
      const stored = storedSettings();
      if (stored.token) takeOver(JSON.stringify(stored));
    },
    takeOver,
    toStore: (key, text) => (key === SETTINGS_KEY ? protectedSettings(text) : text),
    toShow(key, text) {
      if (key === QUEUE_KEY) return JSON.stringify(queueEntries());
      return key === SETTINGS_KEY && text !== null ? JSON.stringify(profile()) : text;
    },
    allToShow(entries, skip) {
      const answer = { ...entries };
      if (SETTINGS_KEY in answer) answer[SETTINGS_KEY] = JSON.stringify(profile());
      // Captured documents count even where the store has no text under the queue key; the key is
      // then added, unless the caller skips it.
      if (!skip?.has(QUEUE_KEY) && (QUEUE_KEY in answer || !queue.isEmpty())) {
        answer[QUEUE_KEY] = JSON.stringify(queueEntries());
      }
      return answer;
    },
    refuseWritten(key) {
      if (key === QUEUE_KEY) throw new Refusal("FBR evidence is managed by the native fiscal service.");
    },
    refuseRemoved(key) {
      if (key !== SETTINGS_KEY && key !== QUEUE_KEY) return;
      throw new Refusal("Disable FBR in Settings; fiscal evidence cannot be removed.");
    },
    watch(patch) {
      const current = profile();
      const active = current.enabled && !paired;
      // With FBR off, a queue that isn't empty still matters, because a return may belong to a
      // sale captured earlier.
      const returns = paired || (!active && queue.isEmpty()) ? [] : newReturns(patch);
      return (answers) => {
        // Going by the inserted ids leaves out bills that the patch merely changed.
        if (active) for (const id of answers.pos_completed_orders?.inserted ?? []) captureSale(id, current);
        for (const sent of returns) captureReturn(sent, current);
      };
    },
    service: {
      setPaired(now) {
        paired = now;
      },
      keepShared({ saleId, returnId }) {
        const current = profile();
        if (paired) return;
        core.transaction(() => {
          // The sale goes first, so that captureReturn finds its profile even when both arrive in
          // one call.
          if (saleId && current.enabled) captureSale(saleId, current);
          const saved = returnId && storedRecord(core, "pos_returns", returnId);
          if (saved && (current.enabled || !queue.isEmpty())) captureReturn(saved, current);
        });
      },
      status,
      save(settings) {
        save(JSON.stringify(settings));
        return status();
      },
    },
  };
}
