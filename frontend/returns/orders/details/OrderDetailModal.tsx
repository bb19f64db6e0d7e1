/*
 * Opens one bill and switches between its details and the return of its goods. The details get
 * only this bill's returns, while the return screen gets all of them and can hand a credit over to
 * the sale screen for an exchange.
 */
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import { sameId } from "../../../../shared/ids";
import { isFullyReturned } from "../../../../shared/sale/saleStatus";
import { useProducts } from "../../../catalogue";
import { useAuth } from "../../../core/auth";
import { type TimedSale, useOrders } from "../../../core/providers/orders";
import { useFeatureGuard } from "../../../kit";
import { useExchange } from "../../useExchange";
import { ReturnModal } from "../../workspace/ReturnModal";
import { OrderDetails } from "./OrderDetails";

interface Props {
  order: TimedSale;
  onClose(): void;
}

/** One sale with its returns and edits; taking goods back takes the place of the details. */
export function OrderDetailModal({ order, onClose }: Props) {
  const { returns } = useOrders();
  const mayReturn = useAuth().posPermissions.canProcessReturn === true;
  const [isReturning, setReturning] = useState(false);
  const ownReturns = useMemo(
    () => returns.filter(({ originalOrderId }) => sameId(originalOrderId, order.id)),
    [returns, order.id],
  );
  // Closing the return closes the whole window, since both get the same `onClose`; it doesn't lead
  // back to the details.
  if (isReturning) return <ReturnWorkspace key={order.id} order={order} onClose={onClose} />;
  return (
    <OrderDetails
      order={order}
      returns={ownReturns}
      onReturn={mayReturn && !isFullyReturned(order) ? () => setReturning(true) : undefined}
      onClose={onClose}
    />
  );
}

function ReturnWorkspace({ order, onClose }: Props) {
  const { returns } = useOrders();
  const { products } = useProducts();
  const { user } = useAuth();
  const may = useFeatureGuard("Orders");
  const navigate = useNavigate();
  const exchange = useExchange();
  // Memoized so that the return screen gets the same list at every render, as long as the order
  // stays the same.
  const bills = useMemo(() => [order], [order]);
  return (
    <ReturnModal
      initialOrder={order}
      completedOrders={bills}
      returns={returns}
      products={products}
      userName={user?.name ?? "Unknown"}
      allowReturn={() => may("return")}
      onClose={onClose}
      onExchange={(credit) => {
        // The exchange is begun with its credit before the sale screen is opened.
        exchange.begin(credit);
        navigate("/pos");
      }}
    />
  );
}
