/*
 * Builds what stands under a line's name in the shops that CartLineRow sends here. Agri lines go
 * on to AgriCartDetails with their variant and setter; other lines get their facts in a fixed
 * order, each left out when it has no value. The setter is used on the agri path alone.
 */
import type { ReactNode } from "react";
import { saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { businessCartLayout } from "../../catalogue";
import { AgriCartDetails } from "./AgriCartDetails";
import { ColorName } from "./ProductCardOptions";

interface Props {
  item: CartLine;
  business: string;
  /** Sets the line's quantity and answers the one that it has then. Absent where the role may not. */
  onSetQty?(quantity: number): number;
}

/** What a line of such a shop shows under its name. */
export function BusinessCartDetails({ item, business, onSetQty }: Props): ReactNode {
  // An empty displayVariant is kept by the ??, so size isn't tried then and no variant is shown.
  const variant = item.displayVariant ?? item.size ?? "";
  if (business === "agri") return <AgriCartDetails item={item} variant={variant} onSetQty={onSetQty} />;

  // A pharmacy line with the variant 500 mg reads "Pack / Strength: 500 mg"; other shops take the
  // caption from their layout.
  const caption = business === "pharmacy" ? "Pack / Strength" : businessCartLayout(business).variant;
  // Undefined colors become an empty list that can be filtered. The two numbers pass through
  // Boolean below, since React would print a bare 0.
  const { brand, category, formula, batch, colors = [], expiry, serial, warrantyMonths, cartonQty } = item;
  return (
    <>
      {brand && <strong className="font-strong">{brand}</strong>}
      {category && <span>{category}</span>}
      {variant && <span>{`${caption}: ${variant}`}</span>}
      {formula && <span className="block">{`Formula / Generic: ${formula}`}</span>}
      {batch && <span>{`Batch: ${batch}`}</span>}
      {colors
        .filter(({ name }) => name && name !== "No Color")
        .map((color) => (
          <ColorName key={color.name} color={color} />
        ))}
      {expiry && <span className="inline-block text-warn">{`Expiry: ${expiry}`}</span>}
      {serial && <span className="cart-code block">{`Serial / IMEI: ${serial}`}</span>}
      {Boolean(warrantyMonths) && <span>{`Warranty: ${warrantyMonths} months`}</span>}
      {item.rx &&
        (item.rxOk ? (
          <span className="inline-block text-good">Prescription checked</span>
        ) : (
          <span className="inline-block font-strong text-bad">Prescription required</span>
        ))}
      {Boolean(cartonQty) && <span>{`${cartonQty} ${saleUnit(item) || "units"} / ${item.packName || "pack"}`}</span>}
    </>
  );
}
