/*
 * Walks three tills and one test server through random steps drawn from a seeded dice, and
 * compares all their records with separately kept books. Each step, including those that end the
 * walk, goes through #take, which logs it, waits until the tills are at rest and then compares.
 * Tills, books, server and dice are shared by all steps, so no step may overlap another. Server
 * time stands still within a step and moves on only between random steps.
 */
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";
import { type Dice, dice } from "../../../shared/testing/dice";
import { MAIN_COUNTER } from "../../shopServer/counters/shopCounters";
import { openTestServer, type TestServer } from "../../shopServer/testServer";
import type { Break } from "../testLine";
import { CashiersBooks, differences, shownFacts } from "./cashiersBooks";
import { ARTICLES, CUSTOMERS, closeDay, mendLine, PLACES, priceOfArticle, productOf, STEPS } from "./steps";
import { GODOWN, Till } from "./till";

const COUNTERS = ["Counter 1", "Counter 2", "Counter 3"];
/**
 * Pieces of each article at each place. A sale takes at most 3 of one article from one place, so
 * 150 steps use up 450 at the most and no place runs empty.
 */
const STOCK = 10_000;
const BREAKS: readonly Break[] = ["cut", "silent", "lost answers"];
/**
 * The offset is part of the text, so the walk begins at the same instant in whatever time zone the
 * PC stands.
 */
const FIRST_MORNING = Date.parse("2026-03-02T09:00:00+05:00");
const MINUTE = 60_000;
/** So many lines tell of a fault. */
const SHOWN = 12;

/**
 * Three counters sell, take goods back and close their days, while their lines break and their PCs are switched off. Each
 * step begins when the one before is at rest, so that the same seed walks the same way. Fails as soon as the server or a
 * counter has anything else than the cashiers were told. Answers the kinds of steps that have not come about.
 */
export async function walkAtRandom(seed: number, steps = 150): Promise<string[]> {
  const walk = new Walk(await openTestServer(), dice(seed));
  try {
    await walk.open();
    for (let number = 1; number <= steps; number++) await walk.step();
    await walk.end();
    // A kind counts as soon as it is tried. "day close" comes about in any walk that gets through
    // end(), while the others depend on the seed and on the number of steps.
    return [...BREAKS, ...Object.keys(STEPS)].filter((kind) => !walk.kinds.has(kind));
  } catch (error) {
    // The last of these lines is the step that failed, since its line is entered before its work
    // begins.
    const last = walk.taken.slice(-SHOWN).join("\n");
    const again = `The same walk again: npm run bench -- walk ${seed}`;
    throw new Error(`${(error as Error).message}\n\nThe last steps:\n${last}\n\n${again}`, { cause: error });
  } finally {
    await walk.close();
  }
}

/**
 * One walk from the first morning to the closed days. Call open() before any step, and close()
 * even after a failure.
 */
class Walk {
  /** What has happened, a line each. */
  readonly taken: string[] = [];
  readonly kinds = new Set<string>();
  readonly #server: TestServer;
  readonly #dice: Dice;
  readonly #books = new CashiersBooks();
  readonly #tills: Till[] = [];

  constructor(server: TestServer, chance: Dice) {
    this.#server = server;
    this.#dice = chance;
  }

  async open(): Promise<void> {
    const { fill, time, pair } = this.#server;
    // Set before anything is filled in or paired. The tills get a function that reads this same
    // value, so all PCs share one clock.
    time.now = FIRST_MORNING;
    const rights = ["canCompleteSale", "canCreditSale", "canProcessReturn", "canReceivePayment"];
    const product = { category: "", brand: "", description: "", image: "", status: "Active", attributes: {} };
    await fill({
      godown_settings: GODOWN,
      pos_cashier_perms: Object.fromEntries(rights.map((name) => [name, true])),
      pos_cashier_sidebar: { "POS Sales": true, Orders: true, Customers: true, "Day Close": true },
      pos_cashier_features: { "Orders:return": true, "Customers:account": true, "Day Close:create": true },
      pos_customers: CUSTOMERS.map((id) => ({ id: Number(id), name: `Customer ${id}`, phone: "" })),
      pos_products: ARTICLES.map((id) => ({ ...product, id: productOf(id), name: `Article ${id}` })),
      pos_variants: ARTICLES.map((id) => ({
        ...{ id, productId: productOf(id), sku: `A${id}`, barcode: `A${id}`, price: priceOfArticle(id), cost: 20 },
        ...{ discount: 0, lowStockLimit: 0, stock: PLACES.length * STOCK, godownStock: STOCK },
      })),
    });
    // A variant's stock of 20,000 covers both places, 10,000 of it in the godown. The books
    // therefore start with 10,000 for each.
    for (const article of ARTICLES) for (const place of PLACES) this.#books.stocked(article, place, STOCK);
    const owner = await pair(MAIN_COUNTER);
    // The tills make their bills without tax and say so with each bill on credit, so the server's
    // policy has to agree before the first sale.
    const tax = { kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" } as const;
    await owner.send({ to: "customer", request: { op: "submit", action: tax } });
    for (const name of COUNTERS) this.#tills.push(await Till.open(name, this.#server, () => time.now));
    for (const till of this.#tills) await till.rest();
  }

  async close(): Promise<void> {
    for (const till of this.#tills) await till.close();
    await this.#server.close();
  }

  async step(): Promise<void> {
    // Between 2 and 61 minutes pass, so time never stands still from one step to the next. At 31.5
    // minutes on average, 150 steps take about 79 hours and cross several midnights.
    this.#server.time.now += MINUTE * (2 + this.#dice.below(60));
    const till = this.#dice.pick(this.#tills);
    const scene = { till, tills: this.#tills, books: this.#books, dice: this.#dice, server: this.#server };
    const possible = Object.entries(STEPS).filter(([, { isPossible }]) => isPossible(scene));
    // Each possible step lies in the pool as many times as its weight. With a whole line, nothing
    // unanswered and nothing to take back, the weights add up to 26, and a cash sale comes 10
    // times in 26. The pool is never empty: a till that may not sell for cash has a broken line,
    // which can be mended.
    const [kind, { take }] = this.#dice.pick(possible.flatMap((step) => Array<typeof step>(step[1].often).fill(step)));
    await this.#take(scene.till, kind, async () => (await this.#breakLine(scene.till)) + (await take(scene)));
  }

  /** Now and then a line breaks in the moment in which something is done. */
  async #breakLine(till: Till): Promise<string> {
    if (till.broken || !this.#dice.chance(0.2)) return "";
    const kind = this.#dice.pick(BREAKS);
    this.kinds.add(kind);
    await till.breakLine(kind);
    return `has a broken line (${kind}), `;
  }

  /** All lines are mended, and every day is closed. */
  async end(): Promise<void> {
    const books = this.#books;
    // Mending comes first, because it also fetches the answers still owed to the cashiers, and a
    // close needs both the server and complete books.
    for (const till of this.#tills) if (till.broken) await this.#take(till, "line mended", () => mendLine({ till }));
    for (const till of this.#tills) await this.#take(till, "day close", () => closeDay({ till, books }));
  }

  async #take(till: Till, kind: string, work: () => Promise<string>): Promise<void> {
    this.kinds.add(kind);
    const number = this.taken.push("");
    const tell = (what: string) => {
      this.taken[number - 1] = `${number}. ${till.name} ${what}`;
    };
    // Stays in the log if the work throws; otherwise the outcome replaces it.
    tell(`was at this step: ${kind}`);
    tell(await work());
    // The others get from the server what this one has sent.
    await till.rest();
    await Promise.all(this.#tills.map((each) => each.rest()));
    const problems = await this.#compare();
    if (problems.length > 0) throw new Error(problems.slice(0, SHOWN).join("\n"));
  }

  /** A drawer can be counted at any time, and the shop when nothing is under way. */
  async #compare(): Promise<string[]> {
    const { drawers, facts, givenUp } = this.#books;
    // A till with an unanswered change is passed over: the server may have saved it, but the books
    // enter it only when the cashier is told.
    const wrongDrawers = this.#tills
      .filter(({ unsure, name, drawer }) => !unsure && drawer !== (drawers.get(name) ?? 0))
      .map(({ name, drawer }) => `${name} counts on ${drawer} in the drawer; there are ${drawers.get(name) ?? 0}.`);
    // Behind a broken line, bills can be unsent and copies out of date, so only the drawers can be
    // compared until every line is whole.
    if (this.#tills.some(({ broken }) => broken)) return wrongDrawers;
    return [
      ...wrongDrawers,
      ...differences("The server", shownFacts(await this.#recordsThere(), givenUp), facts),
      ...this.#tills.flatMap((till) => differences(till.name, shownFacts(till.records, givenUp), facts)),
    ];
  }

  async #recordsThere() {
    const list = async <Kept>(key: string) => {
      const rows = await this.#server.store.query<{ data: string; counter: string }>(
        "SELECT data, counter FROM records WHERE list = $1 AND data IS NOT NULL",
        [key],
      );
      // The row's counter is laid over the parsed record, and wins over a counterId that the
      // record itself may carry.
      return rows.map(({ data, counter }) => ({ ...(JSON.parse(data) as Kept), counterId: counter }));
    };
    return {
      bills: await list<SaleOrder>("pos_completed_orders"),
      variants: await list<Variant>("pos_variants"),
      ledger: await list<LedgerEntry>("pos_ledger_txns"),
    };
  }
}
