import { lazy, Suspense } from "react";
import { reachesOlderSales } from "../../core/store/historyQueries";
import { useSales } from "../../core/store/historyRange";
import { ErrorLine } from "../../kit";

const KissanReceivable = lazy(async () => {
  const { KissanReceivable } = await import("../../agri/kissan/KissanReceivable");
  return { default: KissanReceivable };
});

interface Props {
  /** The days whose bills are listed, however old they are. */
  from: string;
  to: string;
  onClose?(): void;
}

/** What the bank owes for Kissan Card bills. */
export function KissanCardPanel({ from, to, onClose }: Props) {
  const days = { businessFrom: from || undefined, businessTo: to || undefined };
  const { orders, error } = useSales(reachesOlderSales(from) ? { ...days, paymentMethod: "Kissan Card" } : null);
  return (
    <Suspense>
      <ErrorLine>{error ?? ""}</ErrorLine>
      <KissanReceivable older={orders} onClose={onClose} />
    </Suspense>
  );
}
