import { lateChargeId, type SeasonCreditLine, seasonKhata } from "../agri/seasonCredit";
import { sameId } from "../ids";
import { wholeRupees } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { AgriConfig } from "../records/settings";
import { Refusal } from "../refusal";
import { ledgerRow } from "./customerAccount";
import { shopEvent } from "./event";

interface LateChargeRequest {
  customerId: string;
  /** As it is shown. What is charged is worked out from the account as it stands then. */
  season: SeasonCreditLine;
  rules: AgriConfig;
  /** Who charges it, by name. */
  userName: string;
  /** When it was asked for, as an ISO 8601 text: it tells the same charge from another one. */
  at: string;
  /** The calendar day of that moment. */
  today: string;
}

/** Adds the late-payment charge of a season to a farmer's account, once a day. Answers the amount. */
export const chargeLatePayment = shopEvent({
  asks: ({ customerId }: LateChargeRequest) => ({
    customer: ["pos_customers", customerId],
    ledger: "pos_ledger_txns",
  }),

  plan(request, { customer, ledger = [] }) {
    const { customerId, season, rules, today, at } = request;
    if (!customer || customer.deletedAt) throw new Refusal("Customer not found.");
    const rows = accountOf(customerId, ledger);
    const booked = rows.find(({ id, createdAt }) => id === rowId(request) && createdAt === at);
    if (booked) return { answer: booked.debit };
    const current = seasonKhata(rows, rules, today).seasons.find(({ key }) => key === season.key);
    const { amount, tag, description } = chargeOf(request, current, rows);
    const row = ledgerRow(
      { partyId: customerId, reference: tag, date: today, time: at },
      { id: rowId(request), type: "adjustment", description, debit: amount },
    );
    return { changes: { pos_ledger_txns: { upsert: [row] } }, answer: amount };
  },

  inShop: {
    command(request, { ledger = [] }) {
      const { customerId, season, today: date } = request;
      const { amount, tag: refNo, description } = chargeOf(request, season, accountOf(customerId, ledger));
      const entry = { type: "adjustment", side: "debit", amount, date, refNo, description } as const;
      const action = { kind: "entry", localId: Number(customerId), ...entry } as const;
      return { to: "customer", request: { op: "submit", action } };
    },
    answer: (_result, { season }) => wholeRupees(season.lateDue),
  },
});

const accountOf = (customerId: string, ledger: readonly LedgerEntry[]) =>
  ledger.filter(({ party, partyId }) => party === "customer" && sameId(partyId, customerId));

/** Other farmers are charged for the same season on the same day. */
const rowId = ({ customerId, season, today }: LateChargeRequest) => `${lateChargeId(season.key, today)}:${customerId}`;

/** What is charged for a season that is late; `tag` is how its charge of that day is known. */
function chargeOf(
  { rules, userName, today }: LateChargeRequest,
  season: SeasonCreditLine | undefined,
  rows: readonly LedgerEntry[],
) {
  const tag = season && lateChargeId(season.key, today);
  if (tag && rows.some(({ id, refNo }) => id === tag || refNo === tag)) {
    throw new Refusal("The late-payment charge for this season was already added today.");
  }
  const amount = wholeRupees(season?.lateDue ?? 0);
  if (!season || !tag || amount <= 0) throw new Refusal("No late-payment charge is due for this season.");
  const { label, months, due } = season;
  const description = `Late-payment charge ${label}: ${rules.lateChargePercent}% x ${months} month(s) after ${due} (${userName})`;
  return { amount, tag, description };
}
