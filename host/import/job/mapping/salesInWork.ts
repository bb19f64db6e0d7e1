import type { Statement } from "better-sqlite3";
import { linePaisa, toPaisa } from "../../../../shared/money/money";
import type { StoredRecord } from "../../../../shared/records/common";
import { pack, unpack } from "../../../database/engine/codec";
import { ENTITY_KEYS } from "../entities";
import type { ImportOptions } from "../importOptions";
import type { ImportedRecord } from "../importProfile";
import type { Staging } from "../writing/staging";
import type { ImportRegistry } from "./importRegistry";
import type { ImportTally } from "./importTally";

/** Less is the rounding of the old program. */
const ROUNDING = 100n;
const PIECE = 500;

interface OldSale extends ImportedRecord {
  externalId: string;
  legacyFlags?: string[];
}
type OldLine = StoredRecord & { externalId: string; price: number; quantity: number };

/** How the lines of a sale are compared with its total: not at all, or what becomes of a sale that they don't fit. */
export type LineCheck = "none" | "withhold" | "mark";

interface OpenSale {
  /** The table that it comes from. */
  source: string;
  lineCheck: LineCheck;
  record: string;
}

/**
 * The sales of an import while their lines are still to come, from a table of their own. They wait on the disk: the
 * history of some years doesn't fit into memory.
 */
export class SalesInWork {
  readonly #staging: Staging;
  readonly #ids = new Set<string>();
  readonly #insertSale: Statement;
  readonly #insertLine: Statement;

  constructor(staging: Staging) {
    const { connection } = staging;
    this.#staging = staging;
    connection.exec(`
      CREATE TEMP TABLE open_sales (id TEXT PRIMARY KEY, source TEXT, line_check TEXT, record TEXT);
      CREATE TEMP TABLE open_lines (sale TEXT, record TEXT)`);
    this.#insertSale = connection.prepare("INSERT INTO open_sales VALUES (?, ?, ?, ?)");
    this.#insertLine = connection.prepare("INSERT INTO open_lines VALUES (?, ?)");
  }

  has = (id: string): boolean => this.#ids.has(id);

  add(sale: StoredRecord, sourceTable: string, check: LineCheck): void {
    this.#ids.add(String(sale.id));
    this.#insertSale.run(String(sale.id), sourceTable, check, pack(sale));
  }

  addLine(saleId: unknown, line: StoredRecord): void {
    this.#insertLine.run(String(saleId), pack(line));
  }

  /** Puts the lines into their sales. What doesn't add up is taken back, and tried again by the next import. */
  finish(registry: ImportRegistry, tally: ImportTally, { checkCancelled, onProgress }: ImportOptions): void {
    const { connection } = this.#staging;
    connection.exec("CREATE INDEX temp.open_lines_idx ON open_lines (sale)");
    const linesOf = connection.prepare("SELECT record FROM open_lines WHERE sale = ? ORDER BY rowid").pluck();
    const lines = (sale: string) => (linesOf.all(sale) as string[]).map((text) => unpack(text) as OldLine);

    let done = 0;
    for (const { source, lineCheck, record } of this.#openSales()) {
      checkCancelled();
      done += 1;
      if (done % PIECE === 0) onProgress((100 * done) / this.#ids.size, `Adding up sales: ${done}/${this.#ids.size}`);
      const sale = unpack(record) as OldSale;
      const items = lines(String(sale.id));
      if (lineCheck === "withhold" && !addsUp(sale, items)) {
        withhold(sale, items, source, registry, tally);
        continue;
      }
      if (lineCheck === "mark" && !isNearTotal(sale, items)) {
        sale.legacyFlags = [...(sale.legacyFlags ?? []), "invoiceTotalMismatch"];
        tally.issue(source, "Invoice lines/discount/tax differ from net total; invoice retained");
      }
      this.#staging.add(ENTITY_KEYS.sale, Object.assign(sale, { items }));
    }

    const late = connection.prepare(
      "SELECT DISTINCT sale FROM open_lines WHERE sale NOT IN (SELECT id FROM open_sales)",
    );
    for (const sale of late.pluck().all() as string[]) this.#staging.change(ENTITY_KEYS.sale, sale, {}, lines(sale));
    connection.exec("DROP TABLE open_sales; DROP TABLE open_lines");
  }

  /** Some at a time: while a statement is read, its connection can't write. */
  *#openSales(): Generator<OpenSale> {
    const sales = this.#staging.connection.prepare(
      `SELECT rowid, source, line_check AS lineCheck, record FROM open_sales WHERE rowid > ? ORDER BY rowid LIMIT ${PIECE}`,
    );
    for (let last = 0; ; ) {
      const piece = sales.all(last) as (OpenSale & { rowid: number })[];
      yield* piece;
      if (piece.length < PIECE) return;
      last = piece.at(-1)?.rowid ?? 0;
    }
  }
}

const lineSum = (lines: readonly OldLine[]): bigint =>
  lines.reduce((sum, { price, quantity }) => sum + linePaisa(price, quantity), 0n);

const addsUp = ({ subtotal }: OldSale, lines: readonly OldLine[]): boolean =>
  lines.length > 0 && lineSum(lines) === BigInt(toPaisa(subtotal as number));

function isNearTotal({ discount, tax, total }: OldSale, lines: readonly OldLine[]): boolean {
  const net = toPaisa(total as number) + toPaisa(discount as number) - toPaisa(tax as number);
  const difference = lineSum(lines) - BigInt(net);
  return lines.length > 0 && difference <= ROUNDING && difference >= -ROUNDING;
}

function withhold(
  { externalId }: OldSale,
  lines: readonly OldLine[],
  source: string,
  registry: ImportRegistry,
  tally: ImportTally,
): void {
  registry.remove(externalId);
  for (const line of lines) registry.remove(line.externalId);
  tally.takeBack("sale", 1);
  tally.takeBack("saleLine", lines.length);
  tally.issues.push({
    table: source,
    reason: `Invoice ${externalId} withheld: line totals do not match subtotal`,
    count: 1 + lines.length,
  });
}
