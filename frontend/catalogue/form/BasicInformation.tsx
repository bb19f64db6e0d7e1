/*
 * Draws the card with what a product's variants have in common and hands each change to the
 * caller, keeping no state of its own. Names, unit, supplier and tax come from the typed header
 * and go back through `patch`; the answers that depend on the business type live in `extra` and go
 * back through `setExtra`. Unit and loose sale depend on each other, so changing one can change
 * the other. Which further fields appear, and which are required, is worked out anew from the
 * typed values at each render.
 */
import { type ReactNode, useMemo } from "react";
import {
  type AttributeField,
  type BusinessType,
  isFieldRequired,
  isFieldShown,
} from "../../../shared/catalogue/businessTypes";
import { supplierLabels } from "../../core/text/supplierLabels";
import {
  Card,
  Checkbox,
  classes,
  DateField,
  Field,
  NumberField,
  nameOptions,
  SearchSelect,
  TextAreaField,
  TextField,
} from "../../kit";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";
import { sharesBarcode } from "./formChecks";
import type { TypedHeader, TypedProduct } from "./formTypes";
import { extraForUnit, isSoldLoose, looseUnitFor, productValues } from "./looseSale";
import { ProductChoice } from "./ProductChoice";
import { ProductDepartment } from "./ProductDepartment";
import type { FormEdits } from "./useTypedProduct";

interface Props {
  type: BusinessType;
  typed: TypedProduct;
  /** Why the product can't be sold loose now, although its business type may. */
  looseLock?: string;
  /** What is in stock and was counted in another unit. */
  recounted?: string;
  /**
   * `patch` takes just the header fields that change, while `setExtra` is handed the whole record.
   * The card gets no means of editing the rows.
   */
  edits: Pick<FormEdits, "patch" | "setExtra">;
}

/** What all variants of the product share. */
export function BasicInformation({ type, typed, looseLock, recounted, edits }: Props) {
  const { header, extra } = typed;
  const { categories, brands, units, addCategory, addBrand, addUnit } = useAttributes();
  const { suppliers, products } = useProducts();
  const { rows } = typed;
  // The rows and the catalogue are compared again only when one of these three changes, not
  // whenever somebody types a name or a description.
  const twin = useMemo(() => sharesBarcode(extra.gtin, rows, products), [extra.gtin, rows, products]);
  // Ties an input to one header field by name. Where a prop is written after the spread it wins:
  // the unit takes its name and value from here but its `onChange` from `chooseUnit`.
  const field = (name: keyof TypedHeader) => ({
    name,
    value: header[name],
    onChange: (value: string) => edits.patch({ [name]: value }),
  });
  // A deleted supplier is left out unless the product already has it. With suppliers 1, 2
  // (deleted) and 3, a product of supplier 2 is offered all three, any other product just 1 and 3.
  // Without that exception the field would hold a value that none of its options has.
  const offered = suppliers.filter(({ id, deletedAt }) => !deletedAt || String(id) === header.supplier);
  // Labels are matched to suppliers by place, so they have to be made from the filtered list and
  // not from all suppliers.
  const labels = supplierLabels(offered);
  const values = productValues(typed);
  // An answer can show or hide other fields. Hiding one doesn't clear what was typed in it: that
  // stays in `extra`.
  const shown = type.productAttributes.filter((attribute) => isFieldShown(attribute, values));
  // The answer is stored as "Yes" or "No", like the other text values, and the rest of `extra` is
  // copied along because the record is replaced as a whole. Ticking the box may also change the
  // unit; unticking it leaves the unit as it is.
  const sellLoose = (isLoose: boolean) => {
    edits.setExtra({ ...extra, loose: isLoose ? "Yes" : "No" });
    if (isLoose) edits.patch({ unit: looseUnitFor(header.unit, units) });
  };
  // The unit can decide about loose sale, but only where the business type has that choice and
  // nothing locks it. Under a lock the unit still changes and `extra` stays as it was. The lock is
  // tested against undefined, as for the checkbox, so that both agree.
  const chooseUnit = (unit: string) => {
    if (type.looseChoice && looseLock === undefined) edits.setExtra(extraForUnit(unit, type, typed));
    edits.patch({ unit });
  };

  return (
    <Card title="Basic Information">
      <div className="grid grid-cols-2 gap-3">
        <TextField
          label="Product Name"
          required
          autoFocus={!header.name}
          placeholder={type.placeholders?.name ?? "e.g. Blue Denim Jeans"}
          {...field("name")}
        />
        <div className="row-span-2">
          <TextAreaField
            label="Description"
            rows={2}
            placeholder={type.placeholders?.description ?? "Fabric type, notes..."}
            {...field("description")}
          />
        </div>
        <ProductDepartment value={header.department} onChange={field("department").onChange} />
      </div>
      <div className="mt-3 grid grid-cols-3 gap-3">
        <ProductChoice
          label="Category"
          required
          empty="Select"
          names={categories}
          onAdd={addCategory}
          {...field("category")}
        />
        <ProductChoice label="Brand" empty="Select" names={brands} onAdd={addBrand} {...field("brand")} />
        <ProductChoice
          label="Unit"
          empty="Select"
          names={header.unit && !units.includes(header.unit) ? [...units, header.unit] : units}
          onAdd={addUnit}
          {...field("unit")}
          onChange={chooseUnit}
        />
        {type.looseChoice && (
          <div className="col-span-3">
            <Checkbox
              label="Sold loose (by weight / measure)"
              hint={looseLock ?? LOOSE_HELP}
              checked={isSoldLoose(type, extra)}
              disabled={looseLock !== undefined}
              onChange={sellLoose}
            />
          </div>
        )}
      </div>
      <p
        role={recounted && "alert"}
        className={classes(
          "my-3 rounded-lg px-3 py-2 text-sm",
          recounted ? "bg-warn-soft text-warn" : "bg-soft text-muted",
        )}
      >
        {recounted ?? (type.formHelp.unit || "Price and stock use the selected unit.")}
      </p>
      <div className="grid grid-cols-2 gap-3">
        <Field label="Supplier (optional)">
          {(wiring) => (
            <SearchSelect
              {...wiring}
              placeholder="Select supplier"
              options={[
                { value: "", label: "Select supplier" },
                ...offered.map(({ id }, place) => ({ value: String(id), label: labels[place] ?? "" })),
              ]}
              {...field("supplier")}
            />
          )}
        </Field>
        <NumberField
          label="Tax Rate % (blank = shop default)"
          isPercent
          placeholder="Shop default"
          hint={typed.header.tax.trim() !== "" && "Kept with the product. Bills are taxed at the shop's rate."}
          {...field("tax")}
        />
        {shown.map((attribute) => (
          <ProductAttribute
            key={attribute.key}
            attribute={attribute}
            isRequired={isFieldRequired(attribute, values)}
            hint={
              attribute.key === "gtin" &&
              twin && (
                <span className="text-warn">{`"${twin.name}" has this barcode, too: a scan can sell either.`}</span>
              )
            }
            value={extra[attribute.key] ?? ""}
            onChange={(value) => edits.setExtra({ ...extra, [attribute.key]: value })}
          />
        ))}
      </div>
    </Card>
  );
}

/**
 * It stands below the component that uses it, which works because it is read when the card is
 * drawn, after the module has loaded.
 */
const LOOSE_HELP = "Price is per unit; the counter asks for the weight or the amount (e.g. 2.5 kg or Rs. 100).";

interface AttributeProps {
  attribute: AttributeField;
  isRequired: boolean;
  /**
   * False or empty where there is nothing to say. The plain text input is the one kind that shows
   * it.
   */
  hint: ReactNode;
  value: string;
  onChange(value: string): void;
}

/**
 * Picks the input by the attribute's kind: select, date and number have their own, and whatever
 * else comes is typed as text.
 */
function ProductAttribute({ attribute, isRequired, hint, value, onChange }: AttributeProps) {
  const { key, kind, label, options = [], optionLabels = {} } = attribute;
  if (kind === "select") {
    // A label from the attribute replaces the option's own text where there is one. The value that
    // is stored stays the same either way.
    const choices = nameOptions(options, "Select", value).map((option) => ({
      ...option,
      label: optionLabels[option.value] ?? option.label,
    }));
    return (
      <Field label={label} required={isRequired}>
        {(wiring) => <SearchSelect {...wiring} name={key} value={value} options={choices} onChange={onChange} />}
      </Field>
    );
  }
  const box = { name: key, label, required: isRequired, value, onChange };
  if (kind === "date") return <DateField {...box} />;
  return kind === "number" ? (
    <NumberField placeholder={label} {...box} />
  ) : (
    <TextField placeholder={label} hint={hint} {...box} />
  );
}
