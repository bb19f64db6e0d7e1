/*
 * Asks what to do with rows of a file that match products the shop already has, deleted products,
 * or barcodes that mean other goods here. The ticks are kept in local state and leave only through
 * onChoose, as one choice made up when a button is pressed. Skipping and replacing send the same
 * answers about stock and deleted products; replacing adds the set of ticked fields. The ticks
 * also steer which boxes are shown and which counts they carry.
 */
import { PackageSearch } from "lucide-react";
import { useState } from "react";
import type { ReplacedProducts, ReplacingColumn } from "../../../shared/catalogue/import/replacedProducts";
import { grouped } from "../../../shared/money/grouped";
import { howMany } from "../../core/text/format";
import { Button, Checkbox, ConfirmationCard } from "../../kit";
import { OtherNames } from "../OtherNames";
import type { ExistingChoice } from "./importChecked";
import { replacingNotes } from "./replacingNotes";

interface Props {
  replaced: ReplacedProducts;
  /**
   * Without replaces in the choice, existing products are to be left as they are.
   */
  onChoose(choice: ExistingChoice): void;
  onCancel(): void;
}

const EXISTING =
  "This file contains products that are already saved (same barcode, or same name when there is no barcode). Replace what is ticked with what the file says, or skip them so nothing is changed.";

/** Asks what becomes of products that the shop has already, and of what comes with them. */
export function ExistingProducts({ replaced, onChoose, onCancel }: Props) {
  const { count, columns, otherNames, deleted } = replaced;
  // Read only at the first render: a later change of replaced does not reset the ticks.
  const [chosen, choose] = useState<ReadonlySet<string>>(
    new Set(columns.flatMap(({ field, isExpected }) => (isExpected ? field : []))),
  );
  // Where codes mean other goods, the list is another shop's, and so is its stock.
  const [takesStock, takeStock] = useState(otherNames.length === 0);
  // Starts unticked, so deleted products come back only when somebody asks for it.
  const [takesDeleted, takeDeleted] = useState(false);
  // Rows whose barcode means another product count only once Name is ticked. With count 3 and
  // ofOtherNames 2, Price shows 3 before and 5 after, while Name itself shows 5 from the start, so
  // its reach is known before ticking.
  const countOf = ({ field, count, ofOtherNames }: ReplacingColumn) =>
    field === "name" || chosen.has("name") ? count + ofOtherNames : count;
  // A column that concerns only such rows appears when Name is ticked and goes again when it is
  // unticked. Its own tick stays in the chosen set meanwhile.
  const shown = columns.filter((column) => countOf(column) > 0);
  // Of 12 matches with 2 other names, 10 are truly known. At 0 the title, the description and the
  // skip button change their words.
  const known = count - otherNames.length;
  // Bringing back deleted products can add to the stock on offer: 4 new and 3 deleted make 7 with
  // the box ticked, 4 without.
  const stocked = replaced.newStock + (takesDeleted ? replaced.deletedStock : 0);
  // withoutDeleted is set only if there are deleted products at all, so a file without them never
  // asks to leave any out.
  const ofNewGoods = { withoutStock: !takesStock, withoutDeleted: deleted > 0 && !takesDeleted };

  // Replacing needs at least one visible ticked column or deleted products to bring back. Only the
  // first box spells out the noun, as in "5 products"; those after it show the bare number.
  return (
    <ConfirmationCard
      wide
      scrollBody
      icon={PackageSearch}
      title={
        known > 0
          ? howMany(known, "product already exists", "products already exist")
          : "Other products have these barcodes"
      }
      description={known > 0 ? EXISTING : undefined}
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button onClick={() => onChoose(ofNewGoods)}>{known > 0 ? "Skip existing" : "Import the others"}</Button>
          <Button
            variant="main"
            disabled={!takesDeleted && !shown.some(({ field }) => chosen.has(field))}
            onClick={() => onChoose({ ...ofNewGoods, replaces: chosen })}
          >
            Replace existing
          </Button>
        </>
      }
    >
      {shown.length > 0 && (
        <fieldset className="grid gap-x-5 gap-y-2 sm:grid-cols-2">
          <legend className="sr-only">What the file replaces</legend>
          {shown.map((column, place) => (
            <Checkbox
              key={column.field}
              label={`${column.label}: ${place === 0 ? howMany(countOf(column), "product") : grouped(countOf(column))}`}
              checked={chosen.has(column.field)}
              onChange={(isChosen) => choose(toggled(chosen, column.field, isChosen))}
            />
          ))}
        </fieldset>
      )}
      {shown.some(({ field }) => field === "stock" && chosen.has(field)) && (
        <p>The stock becomes what the file says. What was sold or received since it was written is lost from it.</p>
      )}
      {deleted > 0 && (
        <Checkbox
          label={`Bring back ${howMany(deleted, "deleted product")}`}
          checked={takesDeleted}
          onChange={takeDeleted}
        />
      )}
      {stocked > 0 && (
        <Checkbox
          label={`Take the stock of ${howMany(stocked, "new product or batch", "new products and batches")}`}
          hint="Otherwise they start at 0."
          checked={takesStock}
          onChange={takeStock}
        />
      )}
      {replacingNotes(replaced).map((note) => (
        <p key={note}>{note}</p>
      ))}
      {otherNames.length > 0 && (
        <section className="grid gap-1.5">
          <p>
            {`${howMany(otherNames.length, "barcode")} of the file ${otherNames.length === 1 ? "means another product" : "mean other products"} here, and nothing of these rows is imported. If the file numbers its goods in its own way, cancel, go back to mapping and choose Skip under Barcode: then they come in. Tick Name only if they are your products, under new names.`}
          </p>
          <OtherNames names={otherNames} />
        </section>
      )}
    </ConfirmationCard>
  );
}

function toggled(chosen: ReadonlySet<string>, field: string, isChosen: boolean): ReadonlySet<string> {
  // A copy, because React takes the same Set for an unchanged state and would not draw the new
  // tick.
  const next = new Set(chosen);
  if (isChosen) next.add(field);
  else next.delete(field);
  return next;
}
