/*
 * Joins a supplier's schemes with purchases, ledger rows, sales figures and the catalogue, and
 * works out the progress of each. Sales are asked for only for the seasons in which a scheme
 * counts them. Until they arrive the rows are returned all the same, with the sales schemes marked
 * as partial. Sales figures are matched to seasons by their place in the list, so that order must
 * be kept.
 */
import { useMemo } from "react";
import { seasonRange } from "../../../../shared/agri/seasons";
import type { LedgerEntry } from "../../../../shared/records/ledger";
import type { SupplierScheme } from "../../../../shared/records/supplierScheme";
import { type SchemeProgress, schemeProgress } from "../../../agri";
import { useProducts } from "../../../catalogue";
import { useStoredList, useStoredState } from "../../../core/store/storedState";
import { useWhileShown } from "../../../kit";
import { useFigures } from "../../../reports";

export interface SchemeRow {
  scheme: SupplierScheme;
  progress: SchemeProgress;
  /** Sales that count are still to come from the store. */
  isPartial: boolean;
}

/**
 * Gives -1, 0 or 1. The 0 for equal seasons lets `||` go on to the names.
 */
const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** A supplier's schemes with what they have earned; `rows` is the supplier's account. */
export function useSchemeProgress(supplierId: string, rows: readonly LedgerEntry[]) {
  const [stored] = useStoredState("pos_agri_schemes", []);
  // `filter` makes a new array, so the sort leaves the stored list untouched.
  const schemes = useMemo(
    () =>
      stored
        .filter((scheme) => scheme.supplierId === supplierId)
        .sort((a, b) => compare(b.season, a.season) || compare(a.name, b.name)),
    [stored, supplierId],
  );
  const purchases = useWhileShown(useStoredList("pos_purchases"));
  const seasons = useMemo(() => salesSeasons(schemes), [schemes]);
  // `salesSeasons` has already dropped seasons without a range, so none goes missing here and the
  // places still match `seasons`.
  const periods = seasons.flatMap((season) => seasonRange(season) ?? []);
  const sales = useFigures("soldArticles", periods.length > 0 ? { periods } : null);
  // An outdated answer is ignored, because its places may belong to an earlier list of periods.
  const sold = sales.isCurrent ? sales.value : undefined;
  const { categoryOf, supplierOf } = useVariants();

  const progress = useMemo(
    () =>
      schemes.map((scheme) => {
        // A season that is not in the list has the place -1, which gives undefined.
        const inSeason = sold?.[seasons.indexOf(scheme.season)];
        return schemeProgress(scheme, purchases, categoryOf, rows, inSeason, supplierOf);
      }),
    [schemes, purchases, categoryOf, rows, seasons, sold, supplierOf],
  );
  return {
    error: sales.problem,
    rows: schemes.flatMap((scheme, place): SchemeRow | [] => {
      // A scheme for which no progress could be worked out gets no row.
      const reached = progress[place];
      return reached ? { scheme, progress: reached, isPartial: !sold && scheme.basis === "sales" } : [];
    }),
  };
}

/** The seasons whose sales the schemes count. */
const salesSeasons = (schemes: readonly SupplierScheme[]): string[] => {
  // The set keeps a season once, however many schemes count its sales.
  const counting = schemes.filter(({ basis, season }) => basis === "sales" && seasonRange(season));
  return [...new Set(counting.map(({ season }) => season))];
};

/** The category and the supplier of each variant, by its id as text. */
function useVariants() {
  // The supplier stands on the product's header, so a variant finds it through `headerId`, or gets
  // "" if there is none. The memo keeps both maps the same objects between renders, which spares
  // working out the progress again.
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
