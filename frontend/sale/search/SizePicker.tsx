import { useMemo, useRef } from "react";
import { grouped } from "../../../shared/money/grouped";
import { type CatalogueItem, ProductImage } from "../../catalogue";
import { tightRupees } from "../../core/text/rupees";
import { Badge, classes, Dialog, DialogContent, DialogHeading, Kbd } from "../../kit";
import { ColorName } from "../cartView/ProductCardOptions";
import { type ProductGroup, retailPrice } from "./productGroups";
import { type SizeCard, sizeCards } from "./sizeCards";
import { useSizePickerKeys } from "./useSizePickerKeys";

interface Props {
  group: ProductGroup;
  onPick(variant: CatalogueItem): void;
  onClose(): void;
}

/** Asks which size, colour or pack of a product is sold. */
export function SizePicker({ group, onPick, onClose }: Props) {
  const { first } = group;
  const { cards, isWide, hasPrices, hasColors } = useMemo(() => sizeCards(group), [group]);
  const frame = useRef<HTMLDivElement>(null);
  const pressKey = useSizePickerKeys(frame, cards, onPick);
  const choice = group.variants.some(({ size }) => size) ? "a size" : "one";

  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-label={`Choose size for ${first.name}`}
        aria-labelledby={undefined}
        className={classes(isWide ? "max-w-3xl" : "max-w-xl")}
        onKeyDown={pressKey}
        onOpenAutoFocus={(event) => {
          event.preventDefault();
          frame.current?.querySelector<HTMLElement>("button:enabled")?.focus();
        }}
      >
        <div className="flex gap-3">
          <ProductImage src={first.image} alt="" className="size-11 flex-none rounded-lg object-cover" />
          <DialogHeading
            title={first.name}
            description={`Choose ${choice} — press its number, or use the arrow keys and Enter`}
          />
        </div>
        <div ref={frame} className="size-cards">
          {cards.map((card, place) => (
            <button
              key={card.variant.id}
              type="button"
              data-size-card
              disabled={card.isDisabled}
              onClick={() => onPick(card.variant)}
              className="size-card"
            >
              <CardTexts card={card} number={place + 1} hasPrice={hasPrices} hasColor={hasColors} />
            </button>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  );
}

interface TextProps {
  card: SizeCard;
  number: number;
  hasPrice: boolean;
  hasColor: boolean;
}

function CardTexts({ card: { variant, label, ...card }, number, hasPrice, hasColor }: TextProps) {
  const [name = "", ...others] = label.split(" · ");
  // A phone's number has to be read to its end.
  const isShort = name.length <= 12;
  const stock = card.isExpired ? "Expired" : card.isDisabled ? "Out" : `${grouped(variant.stock)} left`;
  return (
    <>
      <span className="flex items-start justify-between gap-2">
        <span className={classes("min-w-0 font-strong [overflow-wrap:anywhere]", isShort && "text-lg")}>{name}</span>
        <Kbd>{String(number)}</Kbd>
      </span>
      {others.length > 0 && <span className="truncate text-sm text-muted">{others.join(" · ")}</span>}
      {hasColor && (
        <span className="flex text-sm text-muted">
          <ColorName color={{ ...variant.color, name: variant.color.name || "No Color" }} />
        </span>
      )}
      <span className="mt-1 flex flex-wrap items-center gap-1.5">
        {hasPrice && <span>{tightRupees(retailPrice(variant))}</span>}
        <Badge tone={card.isDisabled ? "bad" : card.isLow ? "warn" : "good"}>{stock}</Badge>
      </span>
    </>
  );
}
