import { localDay } from "../../../shared/day/businessDay";
import { sameId } from "../../../shared/ids";
import { wholeRupees } from "../../../shared/money/money";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { AgriConfig } from "../../../shared/records/settings";
import { Refusal } from "../../../shared/refusal";
import { lateChargeId, type SeasonCreditLine, seasonKhata } from "../../agri";
import { ledgerRow } from "../../core/providers/customerCredit";
import type { ShopAction } from "../../core/shopServer/shopLink";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { entryCommand } from "./entryCommand";

const ALREADY_ADDED = "The late-payment charge for this season was already added today.";

interface LateCharge {
  season: SeasonCreditLine;
  percent: number;
  userName: string;
  today?: string;
}

/** What is posted for a season that is late; `tag` is how the season's charge of that day is known. */
function lateChargeEntry({ season, percent, userName, today = localDay(new Date()) }: LateCharge) {
  const amount = wholeRupees(season.lateDue);
  if (amount <= 0) throw new Refusal("No late-payment charge is due for this season.");
  const { key, label, months, due } = season;
  return {
    today,
    amount,
    tag: lateChargeId(key, today),
    description: `Late-payment charge ${label}: ${percent}% x ${months} month(s) after ${due} (${userName})`,
  };
}

/** One charge a day and season; another one is refused. */
function checkNotCharged(rows: readonly { id: string; refNo: string }[], tag: string): void {
  if (rows.some(({ id, refNo }) => id === tag || refNo === tag)) throw new Refusal(ALREADY_ADDED);
}

interface PostedCharge {
  customerId: string;
  season: SeasonCreditLine;
  rules: AgriConfig;
  userName: string;
}

/** Adds what is due for a season to the customer's account, as it stands now, and answers the amount. */
export async function postLateCharge(charge: PostedCharge): Promise<number> {
  const { customerId, rules, userName } = charge;
  const seasonKey = charge.season.key;
  const asked = { customer: ["pos_customers", customerId], ledger: "pos_ledger_txns" } as const;
  const { amount } = await withSerializedDataWrite(asked, ({ customer, ledger = [] }) => {
    if (!customer || customer.deletedAt) throw new Refusal("Customer not found.");
    const now = new Date();
    const today = localDay(now);
    const rows = ledger.filter(({ party, partyId }) => party === "customer" && sameId(partyId, customerId));
    checkNotCharged(rows, lateChargeId(seasonKey, today));
    const season = seasonKhata(rows, rules, today).seasons.find(({ key }) => key === seasonKey);
    if (!season) throw new Refusal("No late-payment charge is due for this season.");

    const percent = rules.lateChargePercent;
    const { amount, tag, description } = lateChargeEntry({ season, percent, userName, today });
    const row = ledgerRow(
      { partyId: customerId, reference: tag, date: today, time: now.toISOString() },
      // Other farmers are charged for the same season on the same day.
      { id: `${tag}:${customerId}`, type: "adjustment", description, debit: amount },
    );
    return { changes: { pos_ledger_txns: { upsert: [row] } }, amount };
  });
  return amount;
}

/** The same where the shop server keeps the accounts; `rows` is the customer's, as it is known here. */
export async function sendLateCharge(
  { customerId, season, rules, userName }: PostedCharge,
  rows: readonly LedgerEntry[],
  submit: (action: ShopAction) => Promise<unknown>,
): Promise<number> {
  const charge = lateChargeEntry({ season, percent: rules.lateChargePercent, userName });
  const { amount, today: date, tag: refNo, description } = charge;
  checkNotCharged(rows, refNo);
  await submit(entryCommand(customerId, { type: "adjustment", side: "debit", amount, date, refNo, description }));
  return amount;
}
