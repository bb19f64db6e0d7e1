import { sameId } from "../ids";
import { wholeRupees } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { SupplierScheme } from "../records/supplierScheme";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

/** Writes down what a company promises. The scheme has its id with the form that it is entered on. */
export const addSupplierScheme = shopEvent({
  asks: (_scheme: SupplierScheme) => ({ schemes: "pos_agri_schemes" }),

  plan(scheme, { schemes = [] }) {
    const known = schemes.find(({ id }) => id === scheme.id);
    if (stableEditJson(known) === stableEditJson(scheme)) return { answer: undefined };
    const others = schemes.filter((each) => each !== known);
    return { sets: { pos_agri_schemes: [...others, scheme] }, answer: undefined };
  },
});

/** Forgets a scheme. What was claimed for it stays on the supplier's account. */
export const removeSupplierScheme = shopEvent({
  asks: (_scheme: SupplierScheme) => ({ schemes: "pos_agri_schemes" }),

  plan({ id }, { schemes = [] }) {
    const left = schemes.filter((scheme) => scheme.id !== id);
    return left.length === schemes.length
      ? { answer: undefined }
      : { sets: { pos_agri_schemes: left }, answer: undefined };
  },
});

const CLAIM = "SCHEME-";
const claimsOf = (schemeId: string) => `${CLAIM}${schemeId}-`;

type ClaimRow = Pick<LedgerEntry, "id" | "refNo">;
/** The shop server gives a claim an id of its own. */
const beginsWith = ({ id, refNo }: ClaimRow, name: string) => [id, refNo].some((text) => String(text).startsWith(name));

/** Whether a row of a supplier's account claims what a scheme has earned. */
export const isSchemeClaim = (row: ClaimRow): boolean => beginsWith(row, CLAIM);

/** How the claim that is made on a day (YYYY-MM-DD) is known: there is one a day and scheme. */
export const schemeClaimId = (schemeId: string, today: string): string =>
  `${claimsOf(schemeId)}${today.replaceAll("-", "")}`;

/** What was claimed for a scheme, by the supplier's account. */
export function claimedAmount(schemeId: string, ledger: readonly (ClaimRow & Pick<LedgerEntry, "debit">)[]): number {
  const claims = ledger.filter((row) => beginsWith(row, claimsOf(schemeId)));
  return wholeRupees(claims.reduce((sum, { debit }) => sum + debit, 0));
}

interface SchemeClaim {
  scheme: SupplierScheme;
  /** All that the scheme has earned so far, whole rupees. */
  earned: number;
  /** What of it is claimed now. */
  amount: number;
  /** The calendar day. */
  date: string;
  description: string;
}

const claimAsks = (_claim: SchemeClaim) => ({ ledger: "pos_ledger_txns" }) as const;

/** The claim as it is booked, or nothing when it is already. Refuses what was claimed before. */
function claimEntry(
  { scheme, earned, amount, date, description }: SchemeClaim,
  { ledger = [] }: { ledger?: readonly LedgerEntry[] },
) {
  const account = ledger.filter(({ party, partyId }) => party === "supplier" && sameId(partyId, scheme.supplierId));
  const refNo = schemeClaimId(scheme.id, date);
  const claimed = claimedAmount(scheme.id, account);
  if (account.some((row) => row.id === refNo || row.refNo === refNo)) {
    if (claimed === earned) return undefined;
    throw new Refusal("This scheme was already claimed today.");
  }
  if (amount <= 0 || claimed + amount > earned) {
    throw new Refusal("Everything that this scheme has earned was already claimed.");
  }
  return { date, refNo, description };
}

/** Takes what a scheme has earned off what the shop owes the supplier. */
export const claimSupplierScheme = shopEvent({
  asks: claimAsks,

  plan(claim, stored, now) {
    const entry = claimEntry(claim, stored);
    if (!entry) return { answer: undefined };
    const row: LedgerEntry = {
      ...entry,
      id: entry.refNo,
      documentId: entry.refNo,
      party: "supplier",
      partyId: claim.scheme.supplierId,
      type: "adjustment",
      debit: claim.amount,
      credit: 0,
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    };
    return { changes: { pos_ledger_txns: { upsert: [row] } }, answer: undefined };
  },

  inShop: {
    command(claim, stored) {
      const entry = claimEntry(claim, stored);
      if (!entry) throw new Refusal("This scheme was already claimed today.");
      const { scheme, amount } = claim;
      const localId = Number(scheme.supplierId);
      const action = { kind: "entry", localId, type: "adjustment", side: "debit", amount, ...entry } as const;
      return { to: "purchase", request: { op: "supplier", action } };
    },
    answer: () => undefined,
  },
});
