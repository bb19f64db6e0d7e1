/*
 * Lets someone pick one article and type how much of each size and colour has come, then hands all
 * the lines over at once. The popup holds the search, the chosen article and the typed texts; with
 * no article it shows the search list, otherwise the grid. The grid only reports texts back
 * through `onType`, and the popup derives lines, pieces and cost from them at each render. Nothing
 * reaches the purchase before `onAdd`, and closing the popup is left to the parent.
 */
import { Ruler, Search } from "lucide-react";
import { useMemo, useState } from "react";
import { purchaseCost } from "../../../shared/events/purchaseCost";
import { type CatalogueItem, useAttributes } from "../../catalogue";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { rupees } from "../../core/text/rupees";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { Button, EmptyState, FormPopup, isUnread, NumberField, PopupButtons, TextField } from "../../kit";
import type { ReceivedLine } from "./purchaseEntry";
import { colorName, receivedItems, type SizedArticle, sizeLines, sizesOf, type TypedSizes } from "./sizedArticles";

/**
 * Once eight articles are found, the length check comes first and spares the rest of them the text
 * matching.
 */
const MOST_SHOWN = 8;

const codesOf = ({ sku, barcode }: CatalogueItem) => [sku, barcode];
/**
 * Sizes and colours are compared only when the text has a space inside it, since a lone "32" would
 * fit far too many articles.
 */
const wordsOf = (item: CatalogueItem) => [...codesOf(item), item.size, item.color.name];

interface Props {
  articles: readonly SizedArticle[];
  onAdd(lines: readonly ReceivedLine[]): void;
  onClose(): void;
}

/** Receives an article in all its sizes and colours at once. */
export function SizeGridEntry({ articles, onAdd, onClose }: Props) {
  const [search, setSearch] = useState("");
  const [article, choose] = useState<SizedArticle>();
  // The texts as typed, by item id. They stay texts so that a field can show an unfinished or
  // unreadable entry; an item without an entry shows an empty field.
  const [typed, setTyped] = useState<TypedSizes>({});
  // The footer's total, its cost and `onAdd` all use these same lines. A text that is no number
  // gives no line, which is why Add is also disabled while one is unread: it would be left out
  // without a word.
  const lines = article ? sizeLines(article.items, typed) : [];
  const pieces = lines.reduce((sum, { qty }) => sum + qty, 0);

  const found = useMemo(() => {
    // Takes the text as a parameter, as `foundOrWithin` calls it; whether there are several words
    // is judged by the text it is given, not by what stands in the search field.
    const find = (text: string) => {
      // "chino 32" means the chino; 32 alone would mean half the shop.
      const hasWords = text.trim().includes(" ");
      // The article's name and the words of all its items are matched together, so one fitting
      // item is enough to show the article, and it is shown once.
      const isFound = ({ name, items }: SizedArticle) =>
        matchesRecordSearch(text, name, ...items.flatMap(hasWords ? wordsOf : codesOf));
      const shown: SizedArticle[] = [];
      for (const each of articles) if (shown.length < MOST_SHOWN && isFound(each)) shown.push(each);
      return shown;
    };
    return foundOrWithin(find, search);
  }, [articles, search]);

  // The typed texts belong to the items of one article, so they go whenever the choice changes.
  // The search text stays, and "Change article" leads back to the same list. Enter with nothing
  // found passes undefined, which leaves the list open.
  const change = (next: SizedArticle | undefined) => {
    choose(next);
    setTyped({});
  };
  return (
    <FormPopup
      size="lg"
      icon={Ruler}
      title="Add by Size"
      note={article ? `${article.name} · type the quantity received for each size` : "Pick the article you received"}
      dismissOnOverlay
      onClose={onClose}
      footer={
        article && (
          <PopupButtons>
            <p className="mr-auto self-center font-strong">{`${pieces} pieces · ${rupees(purchaseCost(lines))}`}</p>
            <Button onClick={onClose}>Cancel</Button>
            <Button
              variant="main"
              disabled={pieces === 0 || Object.values(typed).some(isUnread)}
              data-shortcut-action="form.save"
              onClick={() => onAdd(lines)}
            >
              {`Add ${pieces} to purchase`}
            </Button>
          </PopupButtons>
        )
      }
    >
      {article ? (
        <ArticleSizes
          key={article.id}
          article={article}
          typed={typed}
          onType={setTyped}
          onBack={() => change(undefined)}
        />
      ) : (
        <>
          <TextField
            hideLabel
            label="Search article by name or barcode"
            placeholder="Search article by name or barcode"
            icon={Search}
            autoFocus
            value={search}
            onChange={setSearch}
            onKeyDown={(event) => event.key === "Enter" && change(found[0])}
          />
          <div className="grid gap-1">
            {found.map((each) => (
              <button key={each.id} type="button" className="article-choice" onClick={() => change(each)}>
                <span className="min-w-0 flex-1 truncate font-semibold">{each.name}</span>
                <span className="text-muted">{each.category}</span>
                <span className="text-muted">{`${new Set(each.items.map(({ size }) => size)).size} sizes`}</span>
              </button>
            ))}
          </div>
          {found.length === 0 && (
            <EmptyState icon={Ruler} title="No sized article matches. Add the product first in Products." />
          )}
        </>
      )}
    </FormPopup>
  );
}

interface SizesProps {
  article: SizedArticle;
  typed: TypedSizes;
  onType(typed: TypedSizes): void;
  onBack(): void;
}

/**
 * Draws one row for each colour and one column for each size. Only the quantity for every size is
 * kept here; the texts of the cells live in the popup, which needs them for its footer.
 */
function ArticleSizes({ article, typed, onType, onBack }: SizesProps) {
  const { sizes: sizeList } = useAttributes();
  const [everywhere, setEverywhere] = useState("");
  const items = receivedItems(article);
  // The shop's own order of sizes comes first, then the others: with "M" in the shop's list, the
  // sizes 9, 10 and M stand as M, 9, 10.
  const sizes = sizesOf(article, sizeList);
  // A Set keeps the order in which the colours first appear, so the rows do not jump while someone
  // types.
  const colors = [...new Set(items.map(colorName))];
  // Builds a new record instead of adding to the old one, so whatever was typed in single cells is
  // replaced. With "5" for items 2 and 4 it gives { 2: "5", 4: "5" }; an empty quantity empties
  // the cells.
  const fill = () => onType(Object.fromEntries(items.map(({ id }) => [id, everywhere])));
  return (
    <>
      <p className="text-muted">Each size uses its saved buying cost.</p>
      <div className="flex items-end gap-2">
        <div className="w-48">
          <NumberField
            label="Same quantity in every size"
            decimals={0}
            placeholder="0"
            autoFocus
            value={everywhere}
            onChange={setEverywhere}
            onKeyDown={(event) => event.key === "Enter" && fill()}
          />
        </div>
        <Button onClick={fill}>Fill</Button>
        <span className="flex-1" />
        <Button variant="quiet" onClick={onBack}>
          Change article
        </Button>
      </div>
      <div className="overflow-x-auto">
        <table aria-label={`Sizes of ${article.name}`} className="size-entry">
          <thead>
            <tr>
              <th scope="col">Color</th>
              {sizes.map((size) => (
                <th key={size} scope="col">
                  {size}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {colors.map((color) => (
              <tr key={color}>
                <th scope="row">{color}</th>
                {sizes.map((size) => {
                  // An article need not come in each size of each colour. Where no item fits both,
                  // a dot takes the place of the field, so nothing can be typed for goods that the
                  // catalogue does not have.
                  const item = items.find((each) => each.size === size && colorName(each) === color);
                  return (
                    <td key={size}>
                      {item ? (
                        <NumberField
                          hideLabel
                          label={`${color}, ${size}`}
                          decimals={0}
                          placeholder="0"
                          value={typed[item.id] ?? ""}
                          onChange={(text) => onType({ ...typed, [item.id]: text })}
                        />
                      ) : (
                        <span className="text-muted">·</span>
                      )}
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </>
  );
}
