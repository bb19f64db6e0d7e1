import type { ReactNode } from "react";
import type { SaleOrder, Unstocked } from "../../shared/records/sale";
import { SoldPacks } from "../../shared/returns/soldPacks";
import { sharedRows } from "../core/store/storeClient";
import { useStored } from "../core/store/useStored";
import { unstockedTexts } from "./unstockedTexts";

/** Names the goods that came back and are in no stock, for Products doesn't have them any more. */
export function UnstockedNotes({ goods }: { goods: readonly Unstocked[] | undefined }) {
  return unstockedTexts(goods).map((text) => (
    <p key={text} className="text-warn wrap-anywhere">
      {text}
    </p>
  ));
}

const readPacks = () => new SoldPacks(sharedRows("pos_variants"), sharedRows("pos_products"));

interface BillToReturn {
  order: Pick<SaleOrder, "items">;
  /** What comes back of each line, by its `cartId`. */
  quantities: Readonly<Record<string, number>>;
}

interface PreviewProps {
  bills: readonly BillToReturn[];
  /** Stands there when all of it goes into stock. */
  children?: ReactNode;
}

/** The same of goods that are about to come back. */
export function UnstockedPreview({ bills, children }: PreviewProps) {
  const packs = useStored(readPacks);
  const lines = bills.flatMap(({ order, quantities }) =>
    order.items.map((line) => ({ ...line, returnQty: quantities[line.cartId] ?? 0 })),
  );
  const { unstocked } = packs.sorted(lines.filter(({ returnQty }) => returnQty > 0));
  return unstocked.length > 0 ? <UnstockedNotes goods={unstocked} /> : children;
}
