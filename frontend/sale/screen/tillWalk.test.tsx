// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { onHold } from "../../../shared/events/heldOrders";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { SaleOrder } from "../../../shared/records/sale";
import { type Dice, dice } from "../../../shared/testing/dice";
import { stockOf } from "../../catalogue/testing/goods";
import { addLine } from "../cart/lines";
import { openTill, rest } from "../testing/openTill";
import type { Line } from "../testing/shakyShop";
import { isSaleSaving, whenFree } from "./saveAlone";
import { answerStop, stopNow } from "./stop";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

/**
 * "works" stands twice, so it has two of the eight places when a new state of the line is drawn.
 */
const LINES: readonly Line[] = [
  ...(["works", "works", "is down", "loses the request", "loses the answer"] as const),
  ...(["breaks after the answer", "is refused", "loses the window"] as const),
];
/** Each is sold once: so it is seen where it lies. */
const ARTICLES = stockOf(...Array.from({ length: 99 }, (_, place) => ({ name: `Article ${place}` })));
const BILAL = { customerId: "1", name: "Bilal", phone: "0300", credit: true, paid: "", creditLimit: 0 };

/**
 * Keeps duplicates, since an article that lies in two places has to be counted twice.
 */
const namesOf = (bills: readonly Pick<HeldOrder | SaleOrder, "items">[]): string[] =>
  bills.flatMap(({ items }) => items.map(({ name }) => name));

/** Where all that was sold and received lies. */
async function openShop() {
  // The debt dwarfs the sums that the walk types under "Receive", which begin at 1,000 and rise by
  // one.
  const owed = { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", credit: 0 };
  const till = await openTill({
    ...ARTICLES.stored,
    pos_customers: [{ id: 1, name: "Bilal", phone: "0300", status: "Active" }],
    pos_ledger_txns: [{ ...owed, debit: 10_000_000 }],
  });
  const { server, shop, held, sale } = till;
  return {
    ...till,
    /** What is borrowed from hold is in the cart. */
    places() {
      const waiting = held().filter(({ sentWith, takenBy }) => sentWith && !takenBy);
      // A bill is still open while a held order that was sent with it waits, or when its request
      // was given up. It is left out of `sold`, or its articles would count under `waiting` as
      // well.
      const isOpen = ({ id, serverCreditRequestId = "" }: SaleOrder) =>
        waiting.some(({ sentWith }) => sentWith === id) || server.givenUp().includes(serverCreditRequestId);
      const here = (shop.value("pos_completed_orders") ?? []) as SaleOrder[];
      // The server alone knows which sales on credit it has cancelled.
      const bills = [...here.filter(({ serverCreditRequestId }) => !serverCreditRequestId), ...server.bills()];
      return {
        cart: namesOf([{ items: sale().get("cart") }]),
        hold: namesOf(onHold(held()).filter(({ id }) => id !== sale().get("heldId"))),
        waiting: namesOf(waiting),
        sold: namesOf(bills.filter((bill) => !isOpen(bill))),
      };
    },
    /** The sum that is typed under "Receive". */
    typed: () => Number(sale().get("receiving")?.amount ?? 0),
    /** The payment that waits for recovery. */
    sent: () => (server.pending()?.command.request as { action: { amount?: number } } | undefined)?.action.amount,
    /** Long enough to read a card. */
    waitForNext: () => till.skip(800),
  };
}

type Till = Awaited<ReturnType<typeof openShop>>;

/** What has happened on a walk, to be compared with where everything lies. */
interface Seen {
  /**
   * Also the place of the next article: those before it in the list have been scanned, and the
   * check looks for just these.
   */
  scanned: number;
  /** Taken off the bill by somebody, or only in the cart when the program was closed. */
  mayBeGone: Set<string>;
  /** Each sum that was typed under "Receive"; true once somebody was told to look whether it is booked. */
  received: Map<number, boolean>;
}

/**
 * The dice choose the order, so a deed that makes no sense at the moment does nothing. What a deed
 * may lose is noted in `seen`, as the check forgives no other loss.
 */
function deedsOf(till: Till, seen: Seen, { below, pick, chance }: Dice) {
  const { server, sale, tryTo, texts, type } = till;
  const deeds = {
    async scan() {
      const product = ARTICLES.products[seen.scanned];
      if (!product) return;
      seen.scanned += 1;
      // While a bill is being saved, the article waits and lies in no place yet, though it is
      // counted already. So places are compared only once the till has come to rest.
      await act(async () => whenFree(() => sale().set("cart", (cart) => addLine(cart, product) ?? cart)));
    },
    async sell() {
      await tryTo("Complete Sale");
      // Otherwise the card may stay open, and the next deeds happen behind it.
      if (chance(0.5)) await deeds.answer();
    },
    /** Whatever the card asks. */
    async answer() {
      const stop = stopNow();
      // An answer within the first 700 ms of a card would be dropped; this skips 800.
      till.waitForNext();
      const answers = [...(stop?.ways ?? []), "back", ...(stop?.mayHold ? ["hold" as const] : [])] as const;
      if (stop) await act(async () => answerStop(pick(answers)));
      await rest(5);
    },
    async "sell on credit"() {
      await deeds.scan();
      // Unlike the article, the account is set directly and doesn't wait its turn, so it must not
      // be touched while a bill is being saved.
      if (!isSaleSaving() && !sale().get("account")) await act(async () => sale().set("account", BILAL));
      await rest(5);
      await deeds.sell();
    },
    hold: () => tryTo("Hold"),
    async "take up"() {
      if (sale().get("cart").length > 0) return;
      if (texts("[data-held-order]").length === 0) await tryTo("Hold");
      await tryTo("Order", "[data-held-order]");
    },
    async clear() {
      // Noted before the press, while it can still be seen what lies where. If Article 3 is being
      // saved and Article 4 waits behind it, 3 is kept and only 4 may be gone. An article noted
      // here may still turn up once, as after "Undo remove".
      const { cart, ...others } = till.places();
      // While a bill is on its way, what has come behind it is cleared.
      const kept = Object.values({ ...others, ...(isSaleSaving() && { cart }) }).flat();
      const scanned = ARTICLES.products.slice(0, seen.scanned);
      for (const { name } of scanned) if (!kept.includes(name)) seen.mayBeGone.add(name);
      await tryTo("Clear");
    },
    undo: () => tryTo("Undo remove"),
    async receive() {
      if (!sale().get("account") || isSaleSaving()) return;
      if (!sale().get("receiving") && texts("label").includes("Receive")) {
        // Each sum is different, 1,000, then 1,001 and so on, so a payment can be found in the
        // books by its amount alone. A sum that is still typed is sent again and gets no new
        // entry.
        const amount = 1_000 + seen.received.size;
        await type("Receive", String(amount));
        seen.received.set(amount, false);
      }
      await tryTo("Receive");
    },
    async recover() {
      // Read before the press, which can settle the payment that waits.
      const [sent, typed] = [till.sent(), till.typed()];
      await tryTo("Recover change");
      // Refused, it stays under "Receive". Where the program was closed since, the refusal alone tells of it.
      if (sent !== undefined && sent !== typed) seen.received.set(sent, true);
    },
    async withdraw() {
      if (!server.pending()) return;
      const sent = till.sent();
      server.line = "is down";
      server.waitAMinute();
      // A stop waits for its answer without limit, so cards are answered until no bill is being
      // saved.
      while (isSaleSaving()) await deeds.answer();
      await till.comeToRest();
      await tryTo("Withdraw it");
      // Only a withdrawal that went through excuses the sum from being booked.
      if (sent !== undefined && !server.pending()) seen.received.set(sent, true);
    },
    async "change the line"() {
      // A line that is down comes back at the next change, so the walk isn't cut off for long.
      server.line = server.line === "is down" ? "works" : pick(LINES);
    },
    async "close the program"() {
      server.failAfter(below(8));
      if (chance(0.7)) await tryTo(pick(["Complete Sale", "Recover change", "Hold"]));
      while (isSaleSaving()) await deeds.answer();
      server.failAfter(0);
      await rest(30);
      // The cart has to be read before the restart. Afterwards, what lay in it may be missing only
      // if it is not on hold, waiting or sold.
      const { cart } = till.places();
      await till.startAgain();
      const { hold, waiting, sold } = till.places();
      const safe = new Set([...hold, ...waiting, ...sold]);
      for (const name of cart) if (!safe.has(name)) seen.mayBeGone.add(name);
      // A sum that was merely typed may be lost with the program; one that is still on its way
      // keeps its strict check. Setting keys that exist already adds none, so the loop ends.
      for (const amount of seen.received.keys()) if (till.sent() !== amount) seen.received.set(amount, true);
    },
  };
  return deeds;
}

function check(till: Till, { scanned, mayBeGone, received }: Seen, story: string): void {
  const places = till.places();
  const lying = Object.values(places).flat();
  for (const { name } of ARTICLES.products.slice(0, scanned)) {
    // One place is right, none only for an article that may be gone, and two never.
    const count = lying.filter((each) => each === name).length;
    const isRight = count === 1 || (count === 0 && mayBeGone.has(name));
    expect(isRight, `${name} is in ${count} places: ${JSON.stringify(places)}\n${story}`).toBe(true);
  }
  const booked = till.server.payments().map(({ amount }) => amount);
  const open = [till.typed(), till.sent()];
  for (const [amount, isToldOf] of received) {
    const count = booked.filter((each) => each === amount).length;
    // A sum that isn't booked must still be typed or on its way, unless somebody was told to look.
    // Booked twice is wrong in every case.
    const isRight = count === 1 || (count === 0 && (isToldOf || open.includes(amount)));
    expect(isRight, `Rs. ${amount} are in ${count} books.\n${story}`).toBe(true);
  }
}

test.each([1, 4, 5])(
  "walk %i: whatever is lost on the way, each article is in one place, and each rupee in one book",
  async (seed) => {
    const chances = dice(seed);
    const till = await openShop();
    const seen: Seen = { scanned: 0, mayBeGone: new Set(), received: new Map() };
    const deeds = deedsOf(till, seen, chances);
    const often = ["scan", "sell on credit", "sell on credit", "change the line", "recover"] as const;
    // The frequent deeds come three times on top of one turn for each deed. That makes 28 places,
    // of which "sell on credit" has seven, "scan" four and "clear" one.
    const all = [...often, ...often, ...often, ...(Object.keys(deeds) as (keyof typeof deeds)[])];
    const told: string[] = [];
    const comeToRest = async () => {
      while (isSaleSaving()) await deeds.answer();
      await till.comeToRest();
    };

    for (let step = 0; step < 120; step++) {
      const deed = chances.pick(all);
      await deeds[deed]();
      told.push(`${deed} (the line ${till.server.line})`);
      // Many things are done before the last one has its answer.
      if (chances.chance(0.4)) continue;
      await rest(chances.pick([0, 15]));
      // With the jump above, about 42 of 100 steps (0.6 × 0.7) end in a check; the others pile up
      // unfinished work for the next deeds.
      if (chances.chance(0.3)) continue;
      await comeToRest();
      check(till, seen, told.slice(-25).join("\n"));
    }

    till.server.line = "works";
    // With a working line, whatever waits has to be settled by recovery. Nine rounds are allowed,
    // 0 to 8; the next one fails instead of looping on.
    for (let round = 0; till.server.pending() || till.places().waiting.length > 0; round++) {
      expect(round, "Something waits for ever.").toBeLessThan(9);
      await comeToRest();
      await deeds.recover();
    }
    await comeToRest();
    check(till, seen, told.slice(-25).join("\n"));
  },
);
