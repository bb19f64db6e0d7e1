/*
 * Shows the variants of one product group as cards and hands the chosen one to the caller. The
 * cards and the facts about them, such as whether they are numbered, are worked out once per group
 * and shared by the layout, the hints and the key handling. A card is taken by a click or through
 * the keyboard hook, which also reports what was typed and which cards fit it. That report
 * replaces the hint under the title and pales the cards that do not fit.
 */
import { useMemo, useRef } from "react";
import { grouped } from "../../../shared/money/grouped";
import { type CatalogueItem, ProductImage } from "../../catalogue";
import { tightRupees } from "../../core/text/rupees";
import { Badge, classes, Dialog, DialogContent, DialogHeading, Kbd } from "../../kit";
import { ColorName } from "../cartView/ProductCardOptions";
import { type ProductGroup, retailPrice } from "./productGroups";
import { type SizeCard, type SizeCards, sizeCards } from "./sizeCards";
import { useSizePickerKeys } from "./useSizePickerKeys";

interface Props {
  group: ProductGroup;
  onPick(variant: CatalogueItem): void;
  onClose(): void;
  onCheckout(): void;
}

/** Asks which size, colour or pack of a product is sold, or which phone. */
export function SizePicker({ group, onPick, onClose, onCheckout }: Props) {
  const { first } = group;
  // Worked out again only for another group, so typing does not rebuild the cards.
  const choices = useMemo(() => sizeCards(group), [group]);
  const { cards, isNumbered, isWide, hasPrices, hasColors } = choices;
  const frame = useRef<HTMLDivElement>(null);
  // The entries of fitting stand in the order of the cards and are read by the same place. A
  // negative meant says that what was typed does not settle on a card.
  const { pressKey, typed, fitting, meant } = useSizePickerKeys(frame, { ...choices, onPick, onCheckout });

  // A card that is disabled takes no click and no focus. One that is merely pale does not fit the
  // typed text but can still be clicked.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-label={`Choose ${hasSizes(choices) ? "size" : "one"} for ${first.name}`}
        aria-labelledby={undefined}
        className={classes(isWide ? "max-w-3xl" : "max-w-xl")}
        onKeyDown={pressKey}
        onOpenAutoFocus={(event) => {
          event.preventDefault();
          // Nobody has chosen yet: a scanner's Enter takes no card.
          if (event.currentTarget instanceof HTMLElement) event.currentTarget.focus();
        }}
      >
        <div className="flex gap-3">
          <ProductImage src={first.image} alt="" className="size-11 flex-none rounded-lg object-cover" />
          <DialogHeading
            title={first.name}
            description={
              <span aria-live="polite">
                {typed ? (
                  <TypedText typed={typed} count={fitting.filter(Boolean).length} isMeant={meant >= 0} />
                ) : (
                  howToChoose(choices)
                )}
              </span>
            }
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
              className={classes("size-card", !fitting[place] && "size-card-pale")}
            >
              <CardTexts
                card={card}
                number={isNumbered ? place + 1 : undefined}
                hasPrice={hasPrices}
                hasColor={hasColors}
              />
            </button>
          ))}
        </div>
      </DialogContent>
    </Dialog>
  );
}

function howToChoose({ cards, isNumbered }: SizeCards): string {
  // One variant with a serial is enough, and it comes before the other hints: such a group is
  // asked for by its number even if its cards have sizes.
  if (cards.some(({ variant }) => variant.serial)) {
    return "Choose one — scan its IMEI or serial number, or type some digits of it and press Enter";
  }
  const what = hasSizes({ cards }) ? "a size" : "one";
  return isNumbered
    ? `Choose ${what} — press its number, or use the arrow keys and Enter`
    : `Choose ${what} — type it, or use the arrow keys, then press Enter`;
}

/**
 * True as soon as one card has a size, so a group where some lack it is still asked for by size.
 */
const hasSizes = ({ cards }: Pick<SizeCards, "cards">) => cards.some(({ variant }) => variant.size);

function TypedText({ typed, count, isMeant }: { typed: string; count: number; isMeant: boolean }) {
  // Holds the words for one or more fitting cards while none is meant. A single fit that is still
  // not meant is reported as one that can't be sold.
  const several = count === 1 ? "can't be sold" : "fits several: type on, or use the arrow keys";
  // Three fits and none meant give "fits several", no fit gives "fits none", and a meant card wins
  // over both, however many fit.
  const whatNow = isMeant ? "press Enter to sell it" : count > 0 ? several : "fits none: Backspace takes it back";
  return (
    <>
      <span className="typed-size">{typed}</span> {whatNow}
    </>
  );
}

interface TextProps {
  card: SizeCard;
  number: number | undefined;
  hasPrice: boolean;
  hasColor: boolean;
}

/**
 * The rest that is named card holds the flags of the card, such as isExpired, isDisabled and
 * isLow, without its variant and label.
 */
function CardTexts({ card: { variant, label, ...card }, number, hasPrice, hasColor }: TextProps) {
  // "42 · Black · Slim" gives the name "42" and the others "Black" and "Slim", which are joined
  // again on a line of their own. A label without the separator is all name.
  const [name = "", ...others] = label.split(" · ");
  // A phone's number has to be read to its end.
  const isShort = name.length <= 12;
  // Expired is tested first, so a card that is also disabled names the more exact reason. The
  // count is shown for a card that is neither.
  const stock = card.isExpired ? "Expired" : card.isDisabled ? "Out" : `${grouped(variant.stock)} left`;
  // A long name wraps at any character, while the other parts are cut off. Numbers start at 1, so
  // the test for a number never meets a 0. A variant without a colour name reads "No Color" where
  // the group shows colours.
  return (
    <>
      <span className="flex items-start justify-between gap-2">
        <span className={classes("min-w-0 font-strong [overflow-wrap:anywhere]", isShort && "text-lg")}>{name}</span>
        {number && <Kbd>{String(number)}</Kbd>}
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
