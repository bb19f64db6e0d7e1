import { localDay } from "../../../../shared/day/businessDay";
import { sameId } from "../../../../shared/ids";
import type { LedgerEntry } from "../../../../shared/records/ledger";
import type { SupplierScheme } from "../../../../shared/records/supplierScheme";
import { Refusal } from "../../../../shared/refusal";
import { claimedAmount, schemeClaimId, schemeRule, seasonFromKey } from "../../../agri";
import { getAgriSettings } from "../../../core/settings";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";
import type { ShopPurchases } from "../../rules/useShopPurchases";

const DESCRIPTION_LENGTH = 500;

export interface SchemeClaim {
  scheme: SupplierScheme;
  /** All that the scheme has earned so far; what was claimed of it is taken off. */
  earned: number;
  userName: string;
}

export function seasonLabel(season: string): string {
  return seasonFromKey(season, getAgriSettings())?.label ?? season;
}

/** What is booked for a claim that is made now, by the supplier's account. There is one a day and scheme. */
function claimEntry({ scheme, earned, userName }: SchemeClaim, account: readonly LedgerEntry[], now: Date) {
  const date = localDay(now);
  const refNo = schemeClaimId(scheme.id, date);
  if (account.some((row) => row.id === refNo || row.refNo === refNo)) {
    throw new Refusal("This scheme was already claimed today.");
  }
  const amount = earned - claimedAmount(scheme.id, account);
  if (amount <= 0) throw new Refusal("Everything that this scheme has earned was already claimed.");
  const what = `${schemeRule(scheme)}, ${seasonLabel(scheme.season)}`;
  const description = `Scheme claim: ${scheme.name} (${what}) by ${userName}`.slice(0, DESCRIPTION_LENGTH);
  return { date, refNo, amount, description };
}

/** Takes what a scheme has earned off what the shop owes the supplier, and answers the amount. */
export async function postSchemeClaim(claim: SchemeClaim): Promise<number> {
  const { supplierId } = claim.scheme;
  const { amount } = await withSerializedDataWrite({ ledger: "pos_ledger_txns" }, ({ ledger = [] }) => {
    const now = new Date();
    const account = ledger.filter(({ party, partyId }) => party === "supplier" && sameId(partyId, supplierId));
    const { amount, ...entry } = claimEntry(claim, account, now);
    const row: LedgerEntry = {
      ...entry,
      id: entry.refNo,
      documentId: entry.refNo,
      party: "supplier",
      partyId: supplierId,
      type: "adjustment",
      debit: amount,
      credit: 0,
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    };
    return { changes: { pos_ledger_txns: { upsert: [row] } }, amount };
  });
  return amount;
}

/** The same where the shop server keeps the accounts; `account` is the supplier's, as it is known here. */
export async function sendSchemeClaim(
  claim: SchemeClaim,
  account: readonly LedgerEntry[],
  send: ShopPurchases["supplier"],
): Promise<number> {
  const entry = claimEntry(claim, account, new Date());
  const localId = Number(claim.scheme.supplierId);
  await send({ kind: "entry", localId, type: "adjustment", side: "debit", ...entry });
  return entry.amount;
}
