// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { onHold } from "../../../shared/events/heldOrders";
import type { SessionUser } from "../../../shared/records/account";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { SaleOrder } from "../../../shared/records/sale";
import { NO_SPLIT } from "../../../shared/sale/splitPayments";
import { type Dice, dice } from "../../../shared/testing/dice";
import { stockOf } from "../../catalogue/testing/goods";
import { addLine } from "../cart/lines";
import type { SaleDraft } from "../draft/saleDraft";
import { leaveSale } from "../held/leaveSale";
import { openTill, rest } from "../testing/openTill";
import { isSaleSaving, whenFree } from "./saveAlone";
import { stopNow } from "./stop";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

/** Each is sold once: so it is seen where it lies. */
const ARTICLES = stockOf(
  ...Array.from({ length: 60 }, (_, place) => ({
    ...{ name: `Book ${(350 + place).toString(36)}`, barcode: String(896_101 + place) },
  })),
);
/**
 * The ids are numbers here, while ledger, account and buyers hold them as text, hence the
 * String(id) further down.
 */
const PEOPLE = ["Ali", "Bilal", "Danish", "Gul"].map((name, place) => ({
  ...{ id: place + 1, name, phone: `030012345${place}0`, status: "Active" },
}));
/**
 * A customer takes at most two articles, so twelve of them need no more than 24 of the 60.
 */
const CUSTOMERS = 12;

/** A cashier with a keyboard, a scanner and a mouse: each works where the cursor or the pointer is. */
async function openCounter(goods = ARTICLES.stored) {
  // Each person starts with this large debit, far above the small amounts that payInto types.
  const owed = { party: "customer", date: "2026-01-02", type: "sale", credit: 0, debit: 10_000_000 };
  const till = await openTill({
    ...goods,
    pos_customers: PEOPLE,
    pos_ledger_txns: PEOPLE.map(({ id }) => ({ ...owed, id: `L${id}`, partyId: String(id) })),
  });
  // Where nothing is laid out, no popup would be open.
  vi.spyOn(Element.prototype, "getClientRects").mockReturnValue([{}] as unknown as DOMRectList);
  // The time that the key events carry. It moves together with the till's own clock, so both must
  // be advanced through wait.
  let at = 10_000;
  const wait = (ms: number) => {
    at += ms;
    till.skip(ms);
  };
  // The usual pause of 300 ms is well above SCANNER_GAP_MS, so that keys count as typed by hand.
  const hit = async (key: string, pause = 300) => {
    wait(pause);
    await act(async () => {
      const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
      // An event is stamped with the real time by itself. The own property replaces that, so the
      // gap between two keys is exactly the pause that was asked for.
      Object.defineProperty(event, "timeStamp", { value: at });
      (document.activeElement ?? document.body).dispatchEvent(event);
      // Read again after the dispatch, because a key handler may have moved the cursor, and the
      // character belongs where it is now.
      const field = document.activeElement;
      // A key with a longer name, such as Enter, puts in no character, nor does one whose default
      // was prevented.
      if (key.length > 1 || event.defaultPrevented || !(field instanceof HTMLInputElement)) return;
      // A dispatched keydown types nothing in jsdom, so the text is put in by hand, and the input
      // event then tells React of it.
      field.setRangeText(key, field.selectionStart ?? 0, field.selectionEnd ?? 0, "end");
      field.dispatchEvent(new Event("input", { bubbles: true }));
    });
  };
  return {
    ...till,
    wait,
    hit,
    // The 900 ms before the code cut it off from earlier typing, and 5 ms between keys are within
    // a scanner's pace. A barcode of six digits with its Enter takes 935 ms in all.
    async scan(code: string) {
      wait(900);
      for (const key of [...code, "Enter"]) await hit(key, 5);
    },
    // At 120 ms a key, the text is too slow for a scan but has no pause longer than
    // STALLED_GAP_MS. A text of eight or more characters is therefore still compared with the
    // known codes when Enter comes.
    async write(text: string) {
      for (const key of text) {
        await hit(key, 120);
        // A popup hears of a key once no scan can follow.
        if (document.activeElement?.closest("[role=dialog]")) await rest(60);
      }
    },
    async click(name: string) {
      // Takes the last match in the document, by label or by text. If there is none, the click
      // passes without an error, so callers must check what came of it.
      const found = [...document.querySelectorAll<HTMLElement>("button, input")].findLast(
        (each) => each.getAttribute("aria-label") === name || each.textContent?.trim() === name,
      );
      // A dialog that keeps the pointer to itself is all that a press reaches.
      const isCovered = document.body.style.pointerEvents === "none" && !found?.closest("[role=dialog]");
      wait(400);
      await act(async () => {
        // A covered control isn't reached: the press lands on the dialog's parent, and the focus
        // isn't moved to the control.
        const target = isCovered ? document.querySelector("[role=dialog]")?.parentElement : found;
        for (const name of ["pointerdown", "mousedown"]) {
          target?.dispatchEvent(new MouseEvent(name, { bubbles: true, cancelable: true }));
        }
        if (!isCovered) target?.focus();
        target?.click();
      });
    },
  };
}
type Counter = Awaited<ReturnType<typeof openCounter>>;

/** Nobody's name for whoever pays in cash. */
interface Buyer {
  /**
   * The customer's id as text. A buyer is made anew for each turn, so the same person in a later
   * turn has the same id but is another object.
   */
  id?: string;
  name: string;
}

/** What has been handed over the counter. */
interface Handed {
  /**
   * By product name. An article that was deleted again stays here with quantity 0, so the size of
   * the map also gives the place of the next unused article.
   */
  goods: Map<string, { buyer: Buyer; quantity: number }>;
  /** What was paid on a bill, and what on an account. */
  paid: Map<number, Buyer>;
  /**
   * By amount, like paid: the amount is what findWrongs looks a payment up by.
   */
  received: Map<number, Buyer>;
}

/** Of the cards that stop a sale she `looks` at so many. */
function cashierAt(counter: Counter, handed: Handed, looks: number, { chance, pick, below }: Dice) {
  const { server, hit, write, click } = counter;
  const now = () => counter.sale();
  // Whom the cashier has before her, and whether she has come to the payment. The answer to a card
  // depends on both, so serve must set them first.
  let served: Buyer | undefined;
  let isPaying = false;
  // The buyers of the goods in the cart, in the order of its lines; undefined for goods that were
  // not handed to anybody.
  const takersNow = () =>
    now()
      .get("cart")
      .map(({ name }) => handed.goods.get(name)?.buyer);

  /** Answers each card as the goods on the counter have it. */
  const answer = async () => {
    // One answer can bring up the next card, so the stop is read afresh each time round.
    for (let stop = stopNow(); stop; stop = stopNow()) {
      // A card takes no answer in its first moment, so time has to pass before a key or click
      // counts.
      counter.wait(800);
      // The last line in the cart tells who is being served now, even where earlier lines belong
      // to somebody else.
      const taker = takersNow().at(-1);
      const labels = stop.ways.map(({ label }) => label);
      if (labels.includes("Try again")) server.answer();
      if (labels.includes("Same customer")) {
        // With account "1" and last goods for buyer "1" it is the same customer. With account "1"
        // and last goods for a cash buyer, who has no id, it is the next one.
        await click(taker?.id === now().get("account")?.customerId ? "Same customer" : "Next customer");
      } else if (stop.reason.startsWith("Is this bill complete") && taker === served && !isPaying) await hit("Escape");
      else if (labels.length > 0) await hit("F12");
      else await counter.tryTo("Put on hold");
      await rest(20);
    }
  };
  // A save can be waiting at a card, so cards are answered with short rests between until no sale
  // is being saved. Only then is the counter's own comeToRest awaited.
  const comeToRest = async () => {
    while (isSaleSaving()) {
      await answer();
      await rest(10);
    }
    await counter.comeToRest();
  };
  // False while a sale is being saved, since the account on the screen may then still be that of
  // the bill before.
  const hasChosen = ({ id }: Buyer) => !isSaleSaving() && now().get("account")?.customerId === id;
  /** The last answer can come between any two movements of the hand. */
  const wait = async () => {
    if (chance(0.25)) server.answer();
    if (chance(0.5)) await rest(pick([0, 5, 30]));
  };
  // Comes between the steps of serving: an answer may arrive, a request may be given up, and a
  // card may be noticed. With looks at 1 she sees to the cards each time; at 0.3 she mostly works
  // on with a card open.
  const breathe = async () => {
    await wait();
    if (chance(0.2) && server.pending() && !isSaleSaving()) await giveUp();
    if (chance(looks)) await answer();
  };
  /** What has had no answer for a minute: a sale comes back, and a payment is looked up. */
  const giveUp = async () => {
    // Read before the server answers, because the request may no longer be pending afterwards.
    const sent = server.pending()?.command.request as { action: { amount?: number } } | undefined;
    server.answer();
    // The line is down before the minute passes, and works again only after the try to withdraw.
    server.line = "is down";
    server.waitAMinute();
    await comeToRest();
    await counter.tryTo("Withdraw it");
    server.line = "works";
    // A payment that is no longer pending here was withdrawn, so it isn't expected on any account.
    // A request without an amount gives 0, which removes nothing, as the amounts start at 10.
    if (!server.pending()) handed.received.delete(sent?.action.amount ?? 0);
    await comeToRest();
    // A sale that has come back lies in the cart again and has to go on hold before other goods
    // are added.
    await putAside();
  };
  const writeOn = async (text: string) => {
    // Cuts the text at a random place after its first letter, so that an answer from the server
    // can come between two letters. Both parts together are the whole text.
    const half = 1 + below(text.length - 1);
    await write(text.slice(0, half));
    // Nobody presses a button in the middle of a word.
    await wait();
    await write(text.slice(half));
    await breathe();
  };

  // Settles what is still on its way: the line works again, the held answer is let through, and
  // what is pending is recovered. It gives up after nine rounds, so a till that doesn't settle
  // ends in a failed check and not in an endless loop.
  const recover = async () => {
    server.line = "works";
    server.answer();
    for (let round = 0; round < 9 && server.pending(); round++) {
      await comeToRest();
      await counter.tryTo("Recover change");
    }
    await comeToRest();
  };

  /** Money that isn't received yet keeps its customer on the screen. */
  const receiveRest = async () => {
    // No amount typed means nothing to receive. Otherwise the pending request is settled first,
    // and then the typed amount is sent.
    if (!now().get("receiving")?.amount) return;
    await recover();
    await click("Receive");
    await rest(30);
  };

  /** Before she goes on, she sees whose bill has stopped, unless it is nobody's. Answers whether there was one. */
  const putAside = async () => {
    // True when the chosen customer has goods in the cart from an earlier turn. Ali's goods of two
    // turns ago count, and those of the buyer now served don't, because buyers are compared as
    // objects.
    const isStopped = () => {
      const customer = now().get("account")?.customerId;
      const isHis = (each?: Buyer) => each !== served && each?.id === customer;
      return !isSaleSaving() && customer !== undefined && takersNow().some(isHis);
    };
    // Kept from before the loop, which ends only once nothing is stopped any more.
    const wasStopped = isStopped();
    // After one bill has gone on hold, another that waited can take its place in the cart, so the
    // check is repeated.
    while (isStopped()) {
      await receiveRest();
      await counter.tryTo("Hold");
      await rest(30);
    }
    return wasStopped;
  };

  // Opens the customer search, writes the name and presses Enter only if the field has the whole
  // name. If something else took the letters, it clears the cards and starts again from the top.
  const choose = async (buyer: Buyer): Promise<void> => {
    await answer();
    // The bill that has waited can come into the panel at any moment, with its customer.
    for (let tries = 0; now().get("searchedFor") !== "credit"; tries++) {
      // Ends a search that gets nowhere, and shows the last three notices to tell why.
      if (tries > 30) throw new Error(`Nobody can be chosen: ${counter.notices.slice(-3).join(" | ")}`);
      await receiveRest();
      // Where somebody is chosen already, this takes two rounds: the first removes him, the second
      // opens the search with Credit.
      await click(now().get("account") ? "Remove customer" : "Credit");
      await breathe();
    }
    await writeOn(buyer.name);
    const field = document.activeElement;
    // React writes the value attribute when it renders, so this compares what the screen has taken
    // in, not just what was typed into the element.
    const isWritten = field?.closest("[aria-label='Choose a customer']") && field.getAttribute("value") === buyer.name;
    if (isWritten) await hit("Enter");
    await breathe();
    if (isWritten) return;
    // A card that has opened took the letters.
    await answer();
    await counter.tryTo("Close");
    await choose(buyer);
  };
  const take = async (buyer: Buyer, isFirst: boolean) => {
    // Each article is entered below as soon as it is taken, so the size of the map points at one
    // that nobody has had.
    const product = ARTICLES.products[handed.goods.size];
    if (!product) return;
    // The same object stays in the map, so a quantity that is changed later, here or in change, is
    // also what findWrongs expects.
    const taken = { buyer, quantity: 1 };
    handed.goods.set(product.name, taken);
    // What is chosen by hand behind a stop can be the same customer's.
    const isStopped = !isSaleSaving() && now().get("cart").length > 0;
    // A scan needs no cursor in the search field, so it is the way taken whenever goods of a
    // stopped bill may be in the cart.
    if (isStopped || chance(0.7)) {
      await counter.scan(product.barcode);
      await change(taken, isFirst);
    } else {
      // It can't be reached under a card.
      await answer();
      // Putting a bill aside moves the cursor away, so the search is clicked again until there was
      // nothing to put aside.
      do await click("Search or scan a product");
      while (await putAside());
      // Text left over in the search would get in front of the new name.
      if (now().get("cartSearch")) await hit("Escape");
      // One time in three she takes three pieces, written in front of the name, as in "3*Book 9q".
      taken.quantity = pick([1, 1, 3]);
      await writeOn(taken.quantity > 1 ? `3*${product.name}` : product.name);
      await hit("Enter");
    }
    await breathe();
  };
  /** By key, whether the article is on the screen yet or waits for the bill before. */
  const change = async (taken: { quantity: number }, isFirst: boolean) => {
    // The keys below are meant for the cart and work from the search field. With the cursor
    // elsewhere or a dialog open they would go to something else, so the quantity stays as it was.
    if (document.activeElement?.role !== "combobox" || document.querySelector("[role=dialog]")) return;
    if (chance(0.2)) {
      taken.quantity = 3;
      for (const key of ["Tab", "3", "Enter"]) await hit(key);
    } else if (!isFirst && chance(0.3)) {
      // Zero tells findWrongs to expect no line of this article. The first article is exempt, so a
      // customer doesn't end up with nothing.
      taken.quantity = 0;
      await hit("Delete");
      // The cursor moves on once the line is gone.
      await rest(20);
    }
  };
  /** Only where she sees the name. */
  const payInto = async (label: string, amounts: Map<number, Buyer>, buyer: Buyer) => {
    const field = [...document.querySelectorAll("label")].find(({ textContent }) => textContent === label)?.htmlFor;
    // Answers false without typing where the field isn't shown or another customer is chosen; then
    // no amount is expected either.
    if (!field || !hasChosen(buyer)) return false;
    // Counts up from 10 over both maps: with one amount paid and two received, the next is 13.
    const amount = 10 + handed.paid.size + handed.received.size;
    amounts.set(amount, buyer);
    await act(async () => document.getElementById(field)?.focus());
    await write(String(amount));
    return true;
  };

  return {
    // One turn: what an earlier bill left in the cart is put aside first, then the goods and the
    // customer are entered in either order, with payments, an unknown code and trouble on the line
    // thrown in by the dice. It ends with F12 or Hold and doesn't wait for the result, so the next
    // turn may begin while this bill is on its way.
    async serve(buyer: Buyer) {
      // Must be set before putAside, which regards the goods of every other buyer object as left
      // over.
      served = buyer;
      isPaying = false;
      if (chance(0.3)) {
        server.answer();
        await comeToRest();
      }
      await putAside();
      const isNamedFirst = chance(0.5);
      if (buyer.id && isNamedFirst) await choose(buyer);
      if (buyer.id && chance(0.2) && (await payInto("Receive", handed.received, buyer))) await hit("Enter");
      await take(buyer, true);
      if (chance(0.6)) await take(buyer, false);
      if (buyer.id && !isNamedFirst) await choose(buyer);
      if (buyer.id && chance(0.3)) await payInto("Paid now (cash)", handed.paid, buyer);
      // No article has this code, so the bill is stopped by a card that says nothing was found.
      if (chance(0.15)) await counter.scan("QX-99");
      if (chance(0.4)) server.line = pick(["is refused", "is refused", "loses the request", "loses the answer"]);
      if (chance(0.7)) server.slowDown();
      // From here on, answer confirms the question whether the bill is complete with F12. Before
      // this, it goes back with Escape, as more goods may follow.
      isPaying = true;
      // Hold is left out while the customer search is open.
      if (chance(0.1) && !now().get("searchedFor")) await counter.tryTo("Hold");
      else await hit("F12");
      await breathe();
    },
    recover,
  };
}

/** Whose each bill is, what is on it, and what was paid. */
function billsOf({ shop, server, held, sale }: Counter) {
  // Bills with a request id are taken from the server's list below; counting them here as well
  // would make their goods appear twice.
  const here = ((shop.value("pos_completed_orders") ?? []) as SaleOrder[]).filter(
    (bill) => !bill.serverCreditRequestId,
  );
  // Leaves out bills whose request the server side lists as given up, since their goods are
  // expected elsewhere.
  const isKept = ({ serverCreditRequestId = "" }: SaleOrder) => !server.givenUp().includes(serverCreditRequestId);
  // An order that was taken up from hold is in the cart now. findWrongs counts the cart itself, so
  // it is left out here.
  const waiting = onHold(held()).filter(({ id }) => id !== sale().get("heldId"));
  // Brings completed bills and held orders into one shape, though the paid amount lies in khata on
  // one and in account on the other.
  return [
    ...[...here, ...server.bills()].filter(isKept).map(({ id, items, customerId, khata }) => ({
      ...{ name: String(id), items, customerId, paid: khata?.paid },
    })),
    ...waiting.map(({ label: name, items, account }: HeldOrder) => ({
      ...{ name, items, customerId: account?.customerId, paid: account?.paid },
    })),
  ];
}

/**
 * Compares all bills, held orders and the cart with what was handed over, and puts each difference
 * into a sentence. An empty list means that goods, quantities and money are where they belong.
 */
function findWrongs(counter: Counter, { goods, paid, received }: Handed): string[] {
  const { server, sale } = counter;
  const wrongs: string[] = [];
  const bills = billsOf(counter);
  // The cart may still be without its customer, so it is checked for mixed goods but not for whose
  // it is.
  const cart = { name: "the cart", items: sale().get("cart"), customerId: undefined, paid: undefined };
  for (const { name, items, customerId } of [...bills, cart]) {
    const takers = items.flatMap((item) => goods.get(item.name) ?? []);
    for (const [place, { buyer }] of takers.entries()) {
      // Comparing neighbours is enough to find a mix. Goods of Ali, Ali and Gul give one sentence,
      // at the third place.
      const before = takers[place - 1];
      if (!before || before.buyer === buyer) continue;
      wrongs.push(`${name} has goods of ${before.buyer.name} and of ${buyer.name}.`);
    }
    // Also reports a bill without any known goods, since every holds for an empty list.
    if (name !== cart.name && takers.every(({ buyer }) => buyer.id !== customerId)) {
      wrongs.push(`${name} of ${takers[0]?.buyer.name} is for customer ${customerId}.`);
    }
  }
  for (const [name, { quantity }] of goods) {
    const sold = [...bills, cart].flatMap(({ items }) => items.filter((item) => item.name === name));
    const wanted = quantity > 0 ? [quantity] : [];
    // Compared as text, over all places together. For a quantity of 3, one line of 3 gives "3" and
    // passes; lines of 1 and 2 give "1,2" and don't, and a deleted article must give no line at
    // all.
    if (String(sold.map((item) => item.quantity)) !== String(wanted))
      wrongs.push(`${name}: ${sold.map((item) => item.quantity)} in place of ${wanted}.`);
  }
  for (const [amount, { id, name }] of paid) {
    const isThere = bills.some((bill) => Number(bill.paid) === amount && bill.customerId === id);
    // An amount that is still typed in on the open account isn't lost, so it passes too.
    if (!isThere && Number(sale().get("account")?.paid) !== amount)
      wrongs.push(`Rs. ${amount} of ${name} are on no bill of his.`);
  }
  const payments = server.payments();
  for (const [amount, { id, name }] of received) {
    const from = payments.filter((payment) => payment.amount === amount).map((payment) => payment.from);
    const isOpen = from.length === 0 && Number(sale().get("receiving")?.amount) === amount;
    // One payment from customer "1" joins to "1" and passes. The same payment booked twice joins
    // to "1,1" and fails, and none at all passes only while the amount is still typed in.
    if (!isOpen && from.join() !== id) wrongs.push(`Rs. ${amount} of ${name} are on the accounts ${from.join()}.`);
  }
  return wrongs;
}

// Each row has the seed of the dice and the share of cards she looks at. The three seeds run once
// with every look taken and once with about three in ten.
test.each([
  [4, 1],
  [6, 1],
  [9, 1],
  [4, 0.3],
  [6, 0.3],
  [9, 0.3],
])(
  "walk %i, with a look at %f of the cards: however soon the next customer is served, everybody's goods and money are on his own bill or on hold in his name",
  async (seed, looks) => {
    const chances = dice(seed);
    const counter = await openCounter();
    await counter.comeToRest();
    const handed: Handed = { goods: new Map(), paid: new Map(), received: new Map() };
    const cashier = cashierAt(counter, handed, looks, chances);
    const story: string[] = [];
    let last = "";
    for (let turn = 0; turn < CUSTOMERS; turn++) {
      // The same person isn't drawn twice in a row, so that goods on the wrong bill show up under
      // another name.
      const person = chances.pick(PEOPLE.filter(({ name }) => name !== last));
      last = person.name;
      const buyer = chances.chance(0.7) ? { id: String(person.id), name: person.name } : { name: `cash ${turn}` };
      // The counts before the turn cut out its own notices and goods for the story, which is
      // printed if the check fails.
      const said = counter.notices.length;
      const had = handed.goods.size;
      await cashier.serve(buyer);
      const goods = [...handed.goods.keys()].slice(had);
      story.push(`${buyer.name} takes ${goods} | ${counter.notices.slice(said).join(" | ")}`);
      if (counter.server.pending() && chances.chance(0.4)) await cashier.recover();
    }
    // Whatever is still pending has to be settled before goods and money are counted.
    await cashier.recover();
    expect(findWrongs(counter, handed), story.join("\n")).toEqual([]);
  },
);

test("goods that come behind a bill on its way are held or cleared alone, and the next customer's stay", async () => {
  const counter = await openCounter();
  await counter.comeToRest();
  const { server, sale, held, scan, click, write, hit } = counter;
  const [first, waits, unwanted, next] = ARTICLES.products.map(({ name, barcode }) => ({ name, barcode }));
  await click("Credit");
  await write("Ali");
  await hit("Enter");
  await scan(first?.barcode ?? "");
  // Slowed before F12, so that the bill is still on its way while the next goods are scanned.
  server.slowDown();
  await hit("F12");
  await scan(waits?.barcode ?? "");
  await click("Hold");
  await scan(unwanted?.barcode ?? "");
  await click("Clear");
  await scan(next?.barcode ?? "");
  await click("Remove customer");
  await click("Credit");
  await write("Dan");
  // The answer comes in the middle of the name: "Dan" is written before it and "ish" after it, and
  // both have to end up in the same field.
  server.answer();
  await counter.comeToRest();
  await write("ish");
  await hit("Enter");
  // The held goods have no account, because Ali belongs to the bill that was on its way.
  expect(onHold(held())).toMatchObject([{ items: [{ name: waits?.name }], account: null }]);
  expect(onHold(held())[0]).not.toHaveProperty("searchedFor");
  expect(sale().get("cart")).toMatchObject([{ name: next?.name }]);
  expect(sale().get("account")?.name).toBe("Danish");
});

/** A till with a bill on credit on its way, which the shop server is going to refuse. */
async function openRefusal(terms: Partial<SaleDraft> = {}) {
  const till = await openTill({ ...ARTICLES.stored, pos_customers: PEOPLE });
  await till.comeToRest();
  const begin = (place: number) => {
    const [person, product] = [PEOPLE[place], ARTICLES.products[place]];
    if (!person || !product) return;
    till.sale().set("cart", (cart) => addLine(cart, product) ?? cart);
    till.sale().set("account", { ...person, customerId: String(person.id), credit: true, paid: "", creditLimit: 0 });
  };
  await act(async () => {
    begin(0);
    // Set after begin, so that the given terms win over what it has put into the sale.
    for (const [key, value] of Object.entries(terms)) till.sale().set(key as keyof SaleDraft, value);
  });
  // Has to be set before the sale is completed, so that the refusal is held back until the test
  // calls server.answer.
  till.server.line = "is refused";
  till.server.slowDown();
  till.skip(600);
  await till.tryTo("Complete Sale");
  return { ...till, begin };
}

test("who was signed out over a bill on credit that is refused finds it in the cart again", async () => {
  const { drafts, server, held, comeToRest } = await openRefusal();
  // She leaves while the bill has no answer yet, so the refusal finds nobody signed in. The order
  // must then be held with both Ali's name and hers.
  leaveSale(drafts(), { id: "1", name: "Sara" } as SessionUser);
  server.answer();
  await comeToRest();
  expect(onHold(held())).toMatchObject([{ account: { name: "Ali" }, leftBy: { name: "Sara" } }]);
});

test("a bill that has waited and stops is asked about, with the next customer's goods behind it", async () => {
  const paid = { showSplit: true, splitAmounts: { ...NO_SPLIT, card: "30" } };
  const { begin, sale, server, held, notices, key, skip, until, texts, tryTo, comeToRest } = await openRefusal(paid);
  // Queues Bilal's goods behind Ali's bill. The dropped trade offer is what stops his bill with a
  // card later on.
  whenFree(() => {
    begin(1);
    sale().set("dropped", { terms: {}, tradeOffers: [sale().get("cart")[0]?.cartId ?? ""] });
  });
  await tryTo("Complete Sale");
  whenFree(() => begin(2));
  server.answer();
  await until(() => expect(texts("[role=dialog] h2").join()).toMatch(/^Not on this bill: /));
  skip(800);
  await key("F12");
  // That key could have been the next customer's as well.
  await until(() => expect(texts("[role=dialog] h2")).toEqual(["Is this bill complete, too?"]));
  skip(800);
  // Turns the second question down: Bilal's bill goes through, and Danish's goods stay in the
  // cart.
  await key("Escape");
  await comeToRest();
  expect(onHold(held())).toMatchObject([{ account: { name: "Ali" } }]);
  expect(notices).toContainEqual(expect.stringMatching(/^Card Rs. 30: typed for this order, and not taken yet/));
  expect(server.bills()).toMatchObject([{ customerName: "Bilal" }]);
  expect(sale().get("cart")).toMatchObject([{ name: ARTICLES.products[2]?.name }]);
});

test("a card takes no answer for a moment and none from a scanner, and leaves what works on the bill its keys", async () => {
  const { sale, shop, scan, hit, write, wait, until, comeToRest } = await openCounter();
  const [first, second, next] = ARTICLES.products.map(({ name, barcode }) => ({ name, barcode }));
  // The number of lines on each completed bill: [] before any is done, [1, 1] after two with one
  // article each.
  const bills = () => ((shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map(({ items }) => items.length);
  await comeToRest();
  await scan(first?.barcode ?? "");
  await scan("QX-99");
  await hit("F12");
  // These come 100 ms apart, too soon after the card has opened to count as answers.
  for (const key of ["F12", "Escape"]) await hit(key, 100);
  for (const key of ["F1", "F3", "Enter"]) await hit(key);
  await scan("QX-99");
  expect([stopNow()?.reason, bills()]).toEqual(["Not on this bill: QX-99, nothing found.", []]);

  // What was scanned meanwhile is on the bill once she goes back.
  await scan(second?.barcode ?? "");
  // Takes the first article off the bill, so only the second, scanned while the card was open, is
  // left.
  await hit("Delete");
  await until(() => expect(sale().get("cart")).toMatchObject([{ name: second?.name }]));

  await hit("F12");
  wait(800);
  // Typed while a card is open, this still belongs to the next scan and gives it a quantity of 2.
  await write("2*");
  await scan(next?.barcode ?? "");
  await hit("F12");
  await until(() => expect([stopNow()?.reason, bills()]).toEqual(["Is this bill complete, too?", [1]]));
  expect(sale().get("cart")).toMatchObject([{ name: next?.name, quantity: 2 }]);
  await hit("F12", 800);
  await comeToRest();
  expect(bills()).toEqual([1, 1]);
});

test("a customer who is chosen after the card of the bill before was answered owes what is on his own", async () => {
  const { comeToRest, server, scan, click, write, hit, wait, until } = await openCounter();
  const [first, next] = ARTICLES.products.map(({ barcode }) => barcode ?? "");
  const choose = async (name: string) => {
    await click("Credit");
    await write(name);
    await hit("Enter");
  };
  await comeToRest();
  await choose("Ali");
  await scan(first ?? "");
  await scan("QX-99");
  await hit("F12");
  await until(() => expect(stopNow()?.reason).toMatch(/^Not on this bill: /));
  await scan(next ?? "");
  server.slowDown();
  // Answers the card, and the slowed server keeps Ali's bill on its way while the customer is
  // changed.
  await hit("F12");
  wait(800);
  await click("Remove customer");
  await choose("Bilal");
  await hit("F12");
  server.answer();
  await comeToRest();
  // Ali's goods are on the first bill although he was removed from the screen before the server
  // had answered.
  expect(server.bills().map(({ customerName }) => customerName)).toEqual(["Ali", "Bilal"]);
});

test("a bill on credit asks who buys, also while a new customer is being entered", async () => {
  const { comeToRest, scan, click, write, hit, wait, until } = await openCounter();
  await comeToRest();
  await scan(ARTICLES.products[0]?.barcode ?? "");
  await click("Credit");
  // Nobody in PEOPLE has this name, so Enter can't choose him and leads to entering a new
  // customer.
  await write("Zafar");
  await hit("Enter");
  await hit("F12");
  await until(() => expect(stopNow()?.reason).toMatch(/^Choose who buys on credit/));
  wait(800);
  await hit("Escape");
  await comeToRest();
});

test("whoever leaves the screen has gone back to the bill that has stopped", async () => {
  const { server, sale, until, leaveScreen, comeToRest } = await openRefusal();
  server.answer();
  await until(() => expect(stopNow()?.reason).toBe("The shop server refuses this."));
  // The card is still open here; leaving must bring the goods back into the cart without an answer
  // to it.
  await leaveScreen();
  await comeToRest();
  expect(sale().get("cart")).toMatchObject([{ name: ARTICLES.products[0]?.name }]);
});

test("where the cursor has come under the last receipt, a scan is sold all the same", async () => {
  const { comeToRest, scan, hit, until, sale, field, texts } = await openCounter();
  const [first, next] = ARTICLES.products;
  await comeToRest();
  await scan(first?.barcode ?? "");
  await hit("F12");
  await until(() => expect(texts("[role=dialog] h2")).toEqual(["Invoice"]));
  // Puts the cursor behind the open receipt, where a click could not have put it.
  await act(async () => field("Search or scan a product").focus());
  await scan(next?.barcode ?? "");
  expect(sale().get("cart")).toMatchObject([{ name: next?.name }]);
  expect(texts("[role=dialog] h2")).toEqual([]);
});

test("an article that was being typed while a bill waited comes on the next one where that bill stops", async () => {
  const { server, sale, held, scan, click, write, wait, hit, until, comeToRest } = await openCounter();
  const [first, waits, next] = ARTICLES.products.map(({ name, barcode }) => ({ name, barcode }));
  await comeToRest();
  await click("Credit");
  await write("Ali");
  await hit("Enter");
  await scan(first?.barcode ?? "");
  server.line = "loses the answer";
  server.slowDown();
  await hit("F12");
  await scan(waits?.barcode ?? "");
  await hit("F12");
  // The first five characters of the name. The rest follows after the bill has stopped, so the
  // card must not swallow or split it.
  await write("Book ");
  server.answer();
  await until(() => expect(stopNow()?.reason).toMatch(/^Refresh or recover customer accounts/));
  await write(next?.name.slice(5) ?? "");
  wait(800);
  await click("Put on hold");
  await comeToRest();
  await hit("Enter");
  expect(onHold(held())).toMatchObject([{ items: [{ name: waits?.name }] }]);
  expect(sale().get("cart")).toMatchObject([{ name: next?.name }]);
});

test("what the next customer pays by card, and is let off, counts on his bill, though it was typed before that was there", async () => {
  const counter = await openCounter();
  await counter.comeToRest();
  const { server, shop, scan, click, write, hit } = counter;
  const [first, next] = ARTICLES.products.map(({ barcode }) => barcode ?? "");
  await click("Credit");
  await write("Ali");
  await hit("Enter");
  await scan(first ?? "");
  server.slowDown();
  await hit("F12");
  await scan(next ?? "");
  const writeInto = async (name: string, text: string) => {
    const label = [...document.querySelectorAll("label")].find(({ textContent }) => textContent === name);
    await act(async () => document.getElementById(label?.htmlFor ?? "")?.focus());
    await write(text);
  };
  // Discount and card amount are typed while Ali's bill is still on its way, and must not land on
  // that one.
  await writeInto("Order discount in rupees", "5");
  await click("Split");
  await writeInto("Card", "20");
  await hit("F12");
  server.answer();
  await counter.comeToRest();
  const bills = (shop.value("pos_completed_orders") ?? []) as SaleOrder[];
  // Ali's bill is on credit and has khata, so the one without it is the next customer's.
  expect(bills.find(({ khata }) => !khata)).toMatchObject({ discount: 5, payments: { card: 20 } });
});

test("a bill that has waited is taxed as it is itself, also where the screen was left meanwhile", async () => {
  const { begin, sale, shop, server, tryTo, leaveScreen, comeToRest } = await openRefusal({ cartTaxEnabled: false });
  whenFree(() => {
    begin(1);
    sale().set("account", null);
  });
  await tryTo("Complete Sale");
  await leaveScreen();
  server.answer();
  await comeToRest();
  // Tax was switched off for the refused bill only. The one behind it keeps its own 5 on 100.
  expect(shop.value("pos_completed_orders")).toMatchObject([{ subtotal: 100, tax: 5 }]);
});

test("Delete and a typed quantity are for what was scanned since, and never for the bill on its way", async () => {
  const { comeToRest, server, notices, sale, scan, click, write, hit } = await openCounter();
  const [first, second, third] = ARTICLES.products.map(({ barcode }) => barcode);
  await comeToRest();
  await scan(first ?? "");
  await click("Credit");
  await write("Ali");
  await hit("Enter");
  server.slowDown();
  // No line is the current one then.
  await hit("F1");
  await hit("F12");
  await hit("Delete");
  // Emptying the list while checking it shows that Delete gave exactly this one notice.
  expect(notices.splice(0)).toEqual([expect.stringContaining("can't be changed any more")]);
  await scan(second ?? "");
  for (const key of ["Tab", "3", "Enter"]) await hit(key);
  await scan(third ?? "");
  // Removes the third article, the last one scanned, and leaves the second with its quantity of 3.
  await hit("Delete");
  server.answer();
  await comeToRest();
  expect(sale().get("cart")).toMatchObject([{ barcode: second, quantity: 3 }]);
});

test("short names that are typed one after the other, each with Tab behind it, are all on the bill", async () => {
  const names = ["Tea", "Jam", "Oil", "Gur"];
  const { comeToRest, sale, write, hit } = await openCounter(stockOf(...names.map((name) => ({ name }))).stored);
  await comeToRest();
  for (const name of names) {
    await write(name);
    // Tab keeps the pace of the letters, so the names run on without a longer pause to part them.
    await hit("Tab", 120);
  }
  expect(sale().get("cart")).toMatchObject(names.map((name) => ({ name })));
});
