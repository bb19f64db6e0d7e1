import { localDay } from "../day/businessDay";
import type { WarrantyClaim } from "../records/stock";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

/** Notes a fault of a sold unit. The claim has its id with the form that it is entered on. */
export const logWarrantyClaim = shopEvent({
  asks: ({ id }: Omit<WarrantyClaim, "date">) => ({ known: ["pos_warranty_claims", id] }),

  plan(entered, { known }, now) {
    const claim = { date: localDay(now), ...known, ...entered };
    if (stableEditJson(claim) === stableEditJson(known)) return { answer: undefined };
    return { changes: { pos_warranty_claims: { upsert: [claim], front: true } }, answer: undefined };
  },
});
