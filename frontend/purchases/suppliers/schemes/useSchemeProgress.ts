import { useMemo } from "react";
import { seasonRange } from "../../../../shared/agri/seasons";
import { localDay } from "../../../../shared/day/businessDay";
import type { LedgerEntry } from "../../../../shared/records/ledger";
import type { SupplierScheme } from "../../../../shared/records/supplierScheme";
import { type SchemeProgress, schemeProgress } from "../../../agri";
import { useProducts } from "../../../catalogue";
import { useSalesRange } from "../../../core/store/historyRange";
import { useStoredList, useStoredState } from "../../../core/store/storedState";
import { useWhileShown } from "../../../kit";

export interface SchemeRow {
  scheme: SupplierScheme;
  progress: SchemeProgress;
  /** Sales that count are still to come from the store. */
  isPartial: boolean;
}

const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** A supplier's schemes with what they have earned; `rows` is the supplier's account. */
export function useSchemeProgress(supplierId: string, rows: readonly LedgerEntry[]) {
  const [stored] = useStoredState("pos_agri_schemes", []);
  const schemes = useMemo(
    () =>
      stored
        .filter((scheme) => scheme.supplierId === supplierId)
        .sort((a, b) => compare(b.season, a.season) || compare(a.name, b.name)),
    [stored, supplierId],
  );
  const purchases = useWhileShown(useStoredList("pos_purchases")[0]);
  const { from, to } = salesDays(schemes);
  const sales = useSalesRange(from, to);
  const orders = useWhileShown(sales.orders);
  const { categoryOf, supplierOf } = useVariants();

  const progress = useMemo(
    () => schemes.map((scheme) => schemeProgress(scheme, purchases, categoryOf, rows, orders, supplierOf)),
    [schemes, purchases, categoryOf, rows, orders, supplierOf],
  );
  const isPartial = sales.loading || sales.error !== undefined;
  return {
    error: sales.error,
    rows: schemes.flatMap((scheme, place): SchemeRow | [] => {
      const reached = progress[place];
      return reached ? { scheme, progress: reached, isPartial: isPartial && scheme.basis === "sales" } : [];
    }),
  };
}

/** The days whose sales the schemes count; today alone where none counts sales. */
function salesDays(schemes: readonly SupplierScheme[]): { from: string; to: string } {
  const today = localDay(new Date());
  const seasons = schemes.flatMap(({ basis, season }) => (basis === "sales" && seasonRange(season)) || []);
  if (seasons.length === 0) return { from: today, to: today };
  const sorted = (days: string[]) => days.sort(compare);
  return {
    from: sorted(seasons.map((season) => season.from))[0] ?? today,
    to: sorted(seasons.map((season) => season.to)).at(-1) ?? today,
  };
}

/** The category and the supplier of each variant, by its id as text. */
function useVariants() {
  const catalogue = useProducts();
  const products = useWhileShown(catalogue.products);
  const headers = useWhileShown(catalogue.productList);
  return useMemo(() => {
    const suppliers = new Map(headers.map(({ id, supplierId }) => [id, String(supplierId ?? "")]));
    return {
      categoryOf: new Map(products.map(({ id, category }) => [String(id), category])),
      supplierOf: new Map(products.map(({ id, headerId }) => [String(id), suppliers.get(headerId) ?? ""])),
    };
  }, [products, headers]);
}
