import type { Expense } from "../../shared/records/cash";
import type { CartLine, SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { writeLetters } from "./letters";
import { missedReports } from "./missedReports";

const SETTINGS = { enabled: true, since: 0, owner: { name: "Owner", email: "owner@example.com" }, recipientAccess: [] };

/** A report as it was read, and what it adds to what the owner knows of. */
interface ReadMail {
  date: string;
  text: string;
  sold: number;
  earned: number;
}

/** Somebody who lives elsewhere, and adds up what the mails of a shop call new. */
export class TestOwner {
  /** The shop has no internet. */
  isCutOff = false;
  readonly mails: ReadMail[] = [];
  readonly #context: HostContext;

  constructor(place: { database: ShopDatabase; clock: () => number }) {
    if (!place.database.get("pos_daily_email")) place.database.set("pos_daily_email", JSON.stringify(SETTINGS));
    this.#context = { ...place, desktop: { pages: { toPdf: async () => Buffer.from("") } } } as unknown as HostContext;
  }

  /** What the PC does by itself after a close. Answers what is read then. */
  async hear(): Promise<readonly ReadMail[]> {
    for (const missed of missedReports(this.#context)) await writeLetters(this.#context, missed);
    return this.read();
  }

  read(): readonly ReadMail[] {
    if (this.isCutOff) return [];
    const { database, clock } = this.#context;
    const { waiting, note } = database.queries.reportLetters;
    const letters = waiting(clock());
    for (const { id } of letters) note(id, { state: "sent" }, clock());
    const mails = letters.map(({ date, text }) => {
      return { date, text, sold: newIn(text, "Total sale"), earned: newIn(text, "Profit") };
    });
    this.mails.push(...mails);
    return mails;
  }

  get knows() {
    const sum = (name: "sold" | "earned") => paisa(this.mails.reduce((total, mail) => total + mail[name], 0));
    return { sold: sum("sold"), earned: sum("earned") };
  }

  /** The dates of mails that have nothing which the date's last one didn't have. */
  get heardAgain(): string[] {
    const again = this.mails.filter(({ date, text, sold, earned }, place) => {
      const before = this.mails.slice(0, place).findLast((mail) => mail.date === date);
      return before && sold === 0 && earned === 0 && drawersIn(before.text) === drawersIn(text);
    });
    return again.map(({ date }) => date);
  }
}

const paisa = (amount: number) => Math.round(amount * 100) / 100;

/** The line below a sum, or the sum itself where there is no such line. */
function newIn(text: string, name: string): number {
  const [, sum = "", news = sum] =
    new RegExp(`^${name}: (.*)(?:\nNot in earlier reports: (.*))?$`, "m").exec(text) ?? [];
  return Number(news.replace(/Rs\. |,/g, ""));
}

const drawersIn = (text: string) => text.match(/^(?:- .*Expected|Counted cash|Closed by).*$/gm)?.join();

export const openIn = (mails: readonly ReadMail[]): string[] =>
  mails.flatMap(({ text }) => /^Not closed yet: (.*)\.$/m.exec(text)?.[1]?.split(", ") ?? []);

interface Books {
  sales: readonly SaleOrder[];
  returns: readonly SaleReturn[];
  expenses: readonly Expense[];
}

/** What a shop has really sold and earned. */
export function truthOf({ sales, returns, expenses }: Books) {
  const total = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
    rows.reduce((sum, row) => sum + amount(row), 0);
  const cost = (line: CartLine, quantity: number) => (line.cost ?? 0) * quantity;
  const sold = total(sales, (sale) => sale.total);
  const goods = total(sales, ({ items }) => total(items, (line) => cost(line, line.quantity)));
  const back = total(
    returns,
    (record) => record.refundTotal - total(record.items, (line) => cost(line, line.returnQty)),
  );
  return { sold, earned: paisa(sold - goods - back - total(expenses, ({ amount }) => amount)) };
}
