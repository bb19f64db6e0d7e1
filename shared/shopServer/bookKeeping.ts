import { RECEIPT_ID } from "../events/customerPayment";
import type { StoredRecord } from "../records/common";
import { sharedKeys } from "../records/storageKeys";
import { OF_SERVER, serverIdOf } from "./serverId";

/** Nobody but the administrator may see what people earn, who signs in on the server PC alone. */
export const STAFF_LISTS: readonly string[] = sharedKeys("server PC only");
/** Lists of which a counter keeps its own records as they are, and marks those of the others. */
const MARKED_LISTS = ["pos_completed_orders", "pos_returns"];

const MARKS = [
  "counterId",
  "mirrored",
  "serverRevision",
  "customerRevision",
  "supplierRevision",
  "serverReceiptRevision",
  "serverOfficeRevision",
  "serverExpenseRevision",
] as const;
type Marks = { [Mark in (typeof MARKS)[number] | "externalId"]?: unknown };

/** A record as the shop server has stored it. */
interface StoredRow {
  list: string;
  id: string;
  editRevision: number;
  /** The one that has written it. */
  counter: string;
  data: string | null;
}

/** What the screens need beside the record itself; a form sends the revision back. */
export function bookKeeping({ list, id, editRevision: revision, counter, data }: StoredRow, isOwn: boolean): Marks {
  if (MARKED_LISTS.includes(list)) return isOwn ? {} : { counterId: counter, mirrored: true };
  switch (list) {
    case "pos_products":
    case "pos_variants":
      return { externalId: OF_SERVER + id, serverRevision: revision };
    case "pos_customers":
      return { customerRevision: revision };
    case "pos_suppliers":
      return { supplierRevision: revision };
    case "pos_purchases":
      return { serverRevision: revision };
    case "pos_ledger_txns":
      return id.startsWith(RECEIPT_ID) ? { serverReceiptRevision: revision } : {};
    case "pos_cash_txns":
      return { counterId: counter, ...(!data?.includes('"documentId"') && { serverOfficeRevision: revision }) };
    case "pos_expenses":
      return { counterId: counter, serverExpenseRevision: revision };
    default:
      return STAFF_LISTS.includes(list) ? { counterId: counter, serverOfficeRevision: revision } : {};
  }
}

/** The record itself, of a counter's copy: stored with these marks, a bill would be missing in its own counter's drawer. */
export function withoutBookKeeping(copied: StoredRecord): StoredRecord {
  const record = { ...copied };
  for (const mark of MARKS) delete record[mark];
  if (serverIdOf(record.externalId as string | undefined)) delete record.externalId;
  return record;
}
