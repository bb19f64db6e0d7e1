/*
 * Holds the kinds of steps that a walk can draw, each with its weight, its condition and its work.
 * A step has the till act and keeps the books in line with it. What needs the server's answer is
 * entered by a callback, which can run much later, when a mended line brings the answer; cash
 * sales and exchanges paid back are entered at once. The dice must be asked in a fixed order, or a
 * seed no longer repeats its walk.
 */
import type { Dice } from "../../../shared/testing/dice";
import type { TestServer } from "../../shopServer/testServer";
import { add, type CashiersBooks, differences, goodsIn, goodsName, priceOf, type SoldLine } from "./cashiersBooks";
import { damagePhoto, failAtBills } from "./damages";
import { lineId, type Till } from "./till";

export const CUSTOMERS = ["5", "6", "7"];
export const ARTICLES = [1, 2, 3, 4];
export const PLACES = ["shop", "godown"] as const;
/** Each article is the only one of its product. */
export const productOf = (article: number): number => 1_000 + article;
/**
 * From 35 to 140, so the four articles differ in price.
 */
export const priceOfArticle = (article: number): number => 35 * article;

/** Where something happens, and all that decides what. */
interface Scene {
  till: Till;
  tills: readonly Till[];
  books: CashiersBooks;
  dice: Dice;
  server: TestServer;
}

interface Step {
  /** Beside the other steps. */
  often: number;
  /**
   * Asked for every kind before one is drawn, so it must change nothing and leave the dice alone.
   * The line can still break between this and take.
   */
  isPossible(scene: Scene): boolean;
  /** Does it, and enters into the books what the cashier is told. Answers what has happened. */
  take(scene: Scene): Promise<string>;
}

/** One change at a time can wait for its answer. What was brought back for other goods is used for cash alone. */
const canAsk = ({ till }: Scene) => !till.unsure;
/**
 * An unanswered return, payment or close doesn't stop cash sales; an unanswered bill on credit
 * does.
 */
const canSellForCash = ({ till }: Scene) => till.unsure?.action.kind !== "credit";
const canSellOnCredit = ({ till, books }: Scene) => !till.unsure && !books.exchanged.has(till.name);

export const STEPS: Readonly<Record<string, Step>> = {
  "cash sale": {
    often: 10,
    isPossible: canSellForCash,
    take: sellForCash,
  },

  "credit sale": {
    often: 5,
    isPossible: canSellOnCredit,
    // Half of these sales are wholly on account. In the others the part paid stays below the
    // price: goods for 105 bring 0 to 104.
    async take({ till, books, dice }) {
      const lines = someGoods(dice);
      const customer = dice.pick(CUSTOMERS);
      const paid = dice.chance(0.5) ? dice.below(priceOf(lines)) : 0;
      const order = till.billOnCredit(lines, customer, paid);
      const outcome = await till.sellOnCredit(order, () => {
        books.soldOnCredit(till.name, order.id, lines, customer, paid);
      });
      return `sells ${order.id} for ${priceOf(lines)} to customer ${customer}, who pays ${paid}${outcome}`;
    },
  },

  return: { often: 4, isPossible: (scene) => canAsk(scene) && returnable(scene).length > 0, take: takeBack },

  exchange: {
    often: 3,
    // A till whose exchange is still open can't begin a second one.
    isPossible: (scene) => canSellOnCredit(scene) && returnable(scene).length > 0,
    take: (scene) => takeBack(scene, true),
  },

  "exchange paid back": {
    often: 4,
    isPossible: ({ till, books }) => books.exchanged.has(till.name),
    async take({ till, books }) {
      await till.payExchangeBack();
      books.exchangePaidBack(till.name);
      return "pays the goods back that came for others";
    },
  },

  payment: { often: 3, isPossible: canAsk, take: receive },

  "day close": { often: 2, isPossible: canAsk, take: closeDay },

  "switched off": {
    often: 2,
    isPossible: canSellForCash,
    // No rest comes between the sale and the switching off, so the bill may still be unsent. It
    // has to survive in the PC's folder and reach the server after the restart.
    async take(scene) {
      const sold = await sellForCash(scene);
      await scene.till.restart();
      return `${sold}, and is switched off in that moment`;
    },
  },

  "damaged photo": {
    often: 2,
    isPossible: canAsk,
    // The payment gives the tills something to copy besides the product. All of them must still
    // come to rest, so a photo that can't be copied may not hold up the records.
    async take(scene) {
      const article = `${productOf(scene.dice.pick(ARTICLES))}`;
      const kind = await damagePhoto(scene.server, article, scene.dice);
      return `${await receive(scene)}, while the photo of article ${article} is damaged (${kind})`;
    },
  },

  "damaged bill": {
    often: 2,
    isPossible: canAsk,
    // The order matters: the server must work again before the refused bill is sent once more, and
    // that must happen before the walk waits for rest, which throws on a refused bill.
    async take(scene) {
      const mend = await failAtBills(scene.server, scene.till.name);
      const sold = await sellForCash(scene);
      const paid = await receive(scene);
      await mend();
      await scene.till.sendRefusedAgain();
      return `${sold}, at which the server fails, and ${paid}`;
    },
  },

  "line mended": { often: 8, isPossible: ({ till }) => till.broken !== undefined, take: mendLine },

  "sale given up": {
    often: 10,
    isPossible: ({ till }) => till.broken !== undefined && till.unsure?.action.kind === "credit",
    // The callback of this sale is dropped with it, so its goods and debt never enter the books.
    // Its number is kept instead, for the comparisons to take into account.
    async take({ till, books }) {
      const number = await till.giveUp();
      books.givenUp.add(number);
      return `gives ${number} up`;
    },
  },
};

async function receive({ till, books, dice }: Scene): Promise<string> {
  const customer = dice.pick(CUSTOMERS);
  const amount = 1 + dice.below(500);
  const outcome = await till.receive(customer, amount, () => books.received(till.name, customer, amount));
  return `receives ${amount} from customer ${customer}${outcome}`;
}

export async function mendLine({ till }: Pick<Scene, "till">): Promise<string> {
  await till.mendLine();
  return "has its line again";
}

export async function closeDay({ till, books }: Pick<Scene, "till" | "books">): Promise<string> {
  // Read once and kept for the callback. If the answer is late and cash sales follow, the books
  // still close with the amount that was counted.
  const inDrawer = books.drawers.get(till.name) ?? 0;
  const outcome = await till.closeDay(inDrawer, () => books.closed(till.name, inDrawer));
  return `closes its day with ${inDrawer} in the drawer${outcome}`;
}

async function sellForCash({ till, books, dice }: Scene): Promise<string> {
  const lines = someGoods(dice);
  // Has to be read before the sale. Selling 2 of article 3 from the godown may lower that one
  // entry by 2, and any other change in the till's stock fails the step.
  const left = goodsIn(till.records.variants);
  const { id } = await till.sellForCash(lines);
  books.soldForCash(till.name, id, lines);
  // The PC itself knows it at once: its next customer comes before the server has answered, or while it is away.
  for (const { article, place, quantity } of lines) add(left, goodsName(article, place), -quantity);
  const wrong = differences(till.name, goodsIn(till.records.variants), left);
  if (wrong.length > 0) throw new Error(`After ${id}: ${wrong.join(" ")}`);
  return `sells ${id} for ${priceOf(lines)} in cash`;
}

/** One to three lines. The same article can come from both places. */
function someGoods(dice: Dice): SoldLine[] {
  // Keyed by article and place, so a second draw of the same pair replaces the first: 1 and then 3
  // of article 2 from the shop become one line of 3.
  const lines = new Map<string, SoldLine>();
  for (let count = 1 + dice.below(3); count > 0; count--) {
    const [article, place] = [dice.pick(ARTICLES), dice.pick(PLACES)];
    lines.set(lineId(article, place), { article, place, quantity: 1 + dice.below(3), price: priceOfArticle(article) });
  }
  return [...lines.values()];
}

/** Bills that this counter knows, of which something is left, and that nobody else has in hand. */
function returnable({ till, tills, books }: Scene): string[] {
  // Bills of another counter with a broken line may not have arrived here. The till's own bills
  // stay in, even if its own line is broken.
  const outOfTouch = tills.filter((other) => other !== till && other.broken).map(({ name }) => name);
  // While a return has no answer, the books don't know what it took, and a second one could ask
  // for more than is left.
  const inHand = tills.flatMap(({ unsure }) => (unsure?.action.kind === "return" ? [unsure.action.orderId] : []));
  return [...books.bills]
    .filter(([number, { counter }]) => !outOfTouch.includes(counter) && !inHand.includes(number))
    .filter(([, { lines }]) => lines.some(({ quantity, back }) => back < quantity))
    .map(([number]) => number);
}

async function takeBack(scene: Scene, isExchange = false): Promise<string> {
  const { till, books, dice } = scene;
  // Never drawn from an empty list: the step's condition has checked it, and a break of this
  // till's own line since then doesn't shorten it.
  const number = dice.pick(returnable(scene));
  const lines = books.bills.get(number)?.lines ?? [];
  const left = lines.map(({ quantity, back }) => quantity - back);
  const some = left.map((quantity) => dice.below(quantity + 1));
  // With 2, 0 and 1 left, the dice may give 1, 0 and 0. If they give nothing at all, everything
  // left is taken, so no return is empty.
  const quantities = some.some((quantity) => quantity > 0) ? some : left;
  const asked = Object.fromEntries(
    lines.map(({ article, place }, index) => [lineId(article, place), quantities[index] ?? 0]),
  );
  const outcome = await till.takeBack(number, asked, isExchange, () => {
    books.takenBack(till.name, number, quantities, isExchange);
  });
  return `takes ${quantities.join(" + ")} of ${number} back${isExchange ? " for other goods" : ""}${outcome}`;
}
