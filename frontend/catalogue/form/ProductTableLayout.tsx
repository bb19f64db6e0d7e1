import { ArrowLeft, Package, PackagePlus, Save } from "lucide-react";
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import { formatQty } from "../../../shared/money/quantities";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { Button, IconButton } from "../../kit";
import { useProducts } from "../provider/products";
import { BasicInformation } from "./BasicInformation";
import { type FormProblem, type SaveStatus, statusOf, type TypedProduct } from "./formTypes";
import { isSoldLoose } from "./looseSale";
import { ProductImageCard } from "./ProductImageCard";
import { SummaryCard } from "./SummaryCard";
import type { FormEdits } from "./useTypedProduct";
import { missingCodes } from "./variants/rowCodes";
import { VariantCard } from "./variants/VariantCard";

interface Props {
  type: BusinessType;
  /** None while a product is added. */
  product?: ProductHeader;
  typed: TypedProduct;
  /** What the form was opened with. */
  start: TypedProduct;
  /** A purchase brings the stock. */
  isPurchased: boolean;
  problem?: FormProblem;
  edits: FormEdits;
  canAdd: boolean;
  isSaving: boolean;
  onRemoveRow(key: string): void;
  onUpload(file: File | undefined): void;
  /** With a status for all variants, or each with the one that it has on the form. */
  onSave(status?: SaveStatus): void;
  /** Leaves the form; what was typed is asked about. */
  onBack(): void;
  /** Leaves the form without what was typed. */
  onCancel(): void;
}

/** The page of the product form: what it shows, from the heading down to the save buttons. */
export function ProductTableLayout(props: Props) {
  const { type, product, typed, start, isPurchased, problem, edits, canAdd, ...page } = props;
  const { variantList, variantsOf } = useProducts();
  const status = statusOf(typed.rows);
  const isNew = !product;
  const saveNew = isPurchased ? "Save Product" : "Save & Add Stock";

  const onForm = new Set(typed.rows.map(({ id }) => id));
  const saved = product ? variantsOf(product.id) : [];
  const others = saved.filter(({ id }) => !onForm.has(id)).length;
  const looseLock =
    !isSoldLoose(type, typed.extra) && lockOfLoose(typed.rows.length + others, typed.extra.product_kind);

  const fillBarcodes = () => {
    const ofProduct = variantList.filter(({ productId }) => productId === product?.id);
    const codes = missingCodes(typed.rows, ofProduct, variantList);
    edits.patchRows(({ key, barcode }) => ({ barcode: codes.get(key) ?? barcode }));
  };

  const Icon = isNew ? PackagePlus : Package;
  return (
    <>
      <header className="flex items-center gap-2.5">
        <IconButton icon={ArrowLeft} label="Back to products" className="rounded-full" onClick={page.onBack} />
        <span className="round-icon">
          <Icon aria-hidden />
        </span>
        <div className="min-w-0">
          <h1 className="page-title">{isNew ? "Add New Product" : "Edit Product"}</h1>
          <p className="page-subtitle truncate">
            {isNew ? "Fill in the details and configure variants" : `Editing: ${product.name}`}
          </p>
        </div>
      </header>
      <div className="grid gap-2.5 lg:grid-cols-[2fr_1fr]">
        <BasicInformation
          type={type}
          typed={typed}
          edits={edits}
          looseLock={looseLock || undefined}
          recounted={recountedText(saved, start.header.unit, typed.header.unit)}
        />
        <ProductImageCard
          image={typed.header.image}
          onChoose={page.onUpload}
          onRemove={() => edits.patch({ image: "" })}
        />
      </div>
      <VariantCard
        type={type}
        typed={typed}
        isNew={isNew}
        isPurchased={isPurchased}
        canAdd={canAdd}
        problem={problem}
        edits={edits}
        onRemoveRow={page.onRemoveRow}
        onFillBarcodes={fillBarcodes}
      />
      <SummaryCard
        type={type}
        typed={typed}
        isNew={isNew}
        status={status}
        onToggleStatus={() => edits.patchRows(() => ({ status: status === "Active" ? "Inactive" : "Active" }))}
      />
      <footer className="save-bar">
        <Button onClick={page.onCancel}>Cancel</Button>
        <Button onClick={() => page.onSave("Inactive")}>Save as Draft</Button>
        <Button
          variant="main"
          icon={Save}
          shortcut="F12"
          busy={page.isSaving}
          data-shortcut-action="form.save"
          onClick={() => page.onSave()}
        >
          {isNew ? saveNew : "Save Changes"}
        </Button>
      </footer>
    </>
  );
}

/** What another unit makes of goods in stock: 20 strips become 20 tablets. */
function recountedText(saved: readonly Variant[], before: string, unit: string): string | undefined {
  const stock = formatQty(saved.reduce((sum, variant) => sum + variant.stock, 0));
  const counted = (name: string) => (name ? `${stock} × ${name}` : stock);
  const isSame = stock === "0" || before.trim() === unit.trim();
  return isSame ? undefined : `${counted(before)} in stock will count as ${counted(unit)}.`;
}

/** Why a product can't become one that is sold loose. */
function lockOfLoose(variants: number, kind: string | undefined): string | undefined {
  // Whoever took the others off to get there would write their stock off.
  if (variants > 1) {
    return "Not available with more than one variant. Add what is cut or weighed as a product of its own.";
  }
  return kind === "Spray" ? "Not available: pesticide is sold only in its sealed, labelled pack." : undefined;
}
