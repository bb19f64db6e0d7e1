/*
 * Runs the page on which a product with its variants, or a single variant, is added or edited.
 * What was opened is turned into typed text, which the layout shows; edits, removed rows, uploads
 * and the save buttons come back to the handlers here. A save ends in refuse, which marks the
 * problem and leads to its field, or in finishSaved, which tells the result and leaves the page.
 * The fields are paused while a picture is uploaded, a save is running or unconfirmed, or a
 * question about barcodes is open.
 */
import { type ReactNode, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { WHERE_STOCK_IS_ENTERED } from "../../../shared/catalogue/stockStatus";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { saveProductImage } from "../../core/pictures/productPhoto";
import { useBusinessType } from "../../core/settings/businessType";
import { showToast } from "../../core/showToast";
import { whenAnswering } from "../../core/whenAnswering";
import { Button, ErrorLine, PausedFields, UnsavedChangesDialog, useAction, useCanOpen, useDirtyGuard } from "../../kit";
import { useListState } from "../list/listPlace";
import { useAttributes } from "../provider/attributes";
import { useProducts } from "../provider/products";
import type { FormProblem, OpenedProduct, SaveStatus } from "./formTypes";
import { ProductTableLayout } from "./ProductTableLayout";
import { removalRefusal } from "./saving/removalRefusal";
import { useProductSave } from "./saving/useProductSave";
import { typedProduct } from "./typedProduct";
import { useCodesUnderBarcode } from "./useCodesUnderBarcode";
import { useIsPurchased } from "./useIsPurchased";
import { useTypedProduct } from "./useTypedProduct";
import { BarcodeChangeConfirmation, BarcodeChangeNotice } from "./variants/BarcodeChange";
import { type BarcodeChange, barcodeChanges } from "./variants/rowCodes";
import { saveButton } from "./variants/tableKeys";
import "./productForm.css";

const PRODUCTS = "/products";
/**
 * The accept list of ProductImageCard names the same three. A type added in one place alone would
 * either not be offered or be refused once chosen.
 */
const PICTURE_TYPES: readonly string[] = ["image/png", "image/jpeg", "image/webp"];
/**
 * In bytes: 10 × 1024 × 1024 = 10,485,760. A file of exactly this size still passes.
 */
const LARGEST_PICTURE = 10 * 1024 * 1024;

interface Props {
  opened: OpenedProduct;
  /** The form has nothing to keep any more: the next one begins anew. */
  onOver(): void;
}

/** Adds a product with its variants, or edits a whole product or a single variant. */
export function SingleProductForm({ opened, onOver }: Props) {
  const { product, variants, variantOnly } = opened;
  const { isShared, canFeature } = useAuth();
  const { units } = useAttributes();
  const { variantList } = useProducts();
  const navigate = useNavigate();
  const listState = useListState();
  const page = useRef<HTMLFieldSetElement>(null);
  // The hook runs at each render, but the state keeps only its first answer. A change of the
  // shop's type therefore doesn't reach a form that is already open.
  const [type] = useState(useBusinessType());
  const form = useTypedProduct(() => typedProduct(opened, type, units));
  const isPurchased = useIsPurchased(form.isDirty);
  // Listens in the capture phase on the whole form, so it gets a key press before the field that
  // has the keyboard.
  const keepCodesOut = useCodesUnderBarcode(form.typed.rows, form.edits);
  const uploading = useAction("Image could not be saved", showToast.error);
  /** Where somebody wants to go who has not saved yet. */
  const [destination, setDestination] = useState<string>();
  const canOpen = useCanOpen();
  useDirtyGuard(form.isDirty);

  // Asks nothing, so its callers must have settled what becomes of the typed text: it was saved,
  // given up through the dialog or Cancel, or found unchanged by askAndLeave.
  const leave = (address: string) => {
    form.forget();
    onOver();
    navigate(address, { state: listState });
  };
  // Setting a destination is what opens the dialog. Discarding goes on to that address; cancelling
  // clears it and stays.
  const askAndLeave = (address: string) => (form.isDirty ? setDestination(address) : leave(address));

  const refuse = (problem: FormProblem) => {
    form.setProblem(problem);
    showToast.question(problem.message, 6_000);
    // Waits for the next frame, so that the page can first be drawn with the problem and without
    // the lock. showProblem passes over fields that are still disabled.
    requestAnimationFrame(() => showProblem(problem, page.current));
  };
  // One message is chosen by rank: corrected barcodes come first, then stock that a purchase
  // brings, then a new product without stock, then the plain result. A warning about a loss is
  // shown besides, whichever it was.
  const finishSaved = (status: SaveStatus, recoded: readonly BarcodeChange[], loss?: string) => {
    showToast.answered();
    if (recoded.length > 0) {
      // Variants 4 and 9 give "variants=4,9" at the end of the address.
      const labels = `/inventory/print-labels?variants=${recoded.map(({ variantId }) => variantId).join()}`;
      showToast.todo(
        "Barcode corrected. Replace the old labels.",
        canFeature("Print Labels", "print") && canOpen(labels)
          ? { label: "Print labels", onClick: () => navigate(labels) }
          : undefined,
      );
    } else if (isPurchased && status !== "Inactive") {
      showToast.success("Product added. Its stock comes with the purchase.", 5_000);
    } else if (!product && status !== "Inactive" && form.typed.rows.every(({ stock }) => !Number(stock))) {
      // An empty stock becomes 0 and unreadable text becomes NaN, and both count as none. A single
      // row with a figure other than zero is enough to pass this message by.
      showToast.todo(`Product added, without stock: it can't be sold yet. ${WHERE_STOCK_IS_ENTERED}`);
    } else showToast.success(product ? "Product updated" : status === "Inactive" ? "Draft saved" : "Product added");
    if (loss) showToast.warning(loss, 8_000);
    leave(PRODUCTS);
  };
  const saving = useProductSave({ opened, type, form, refuse, onSaved: finishSaved });

  /** What can't be read in a field, such as half a date, is no value: its field says so, and nothing is saved. */
  const save = (status?: SaveStatus) => {
    // The first such input in page order gets the keyboard.
    const wrong = page.current?.querySelector<HTMLElement>('input[aria-invalid="true"]');
    if (wrong) wrong.focus();
    else void saving.save(status);
  };
  const removeRow = (key: string) => {
    const row = form.typed.rows.find((other) => other.key === key);
    const refusal = row && removalRefusal(row, form.typed.rows, variantList, { variantOnly, isShared, canFeature });
    if (refusal) showToast.error(refusal);
    else form.edits.dropRow(key);
  };
  // Without a file nothing changes, and the present picture stays.
  const upload = (file: File | undefined) => {
    if (!file) return;
    void uploading.run(async () => {
      await whenAnswering(file);
      if (!PICTURE_TYPES.includes(file.type) || file.size > LARGEST_PICTURE) {
        throw new Refusal("Choose a PNG, JPG or WEBP image under 10 MB");
      }
      // The form gets the new picture only once it is stored. If the file is refused or storing
      // fails, the form keeps the picture that it had.
      form.edits.patch({ image: await saveProductImage(file) });
    });
  };

  const { duplicateId, namesakeId } = form.problem ?? {};
  // A namesake opens as a whole product and goes first; a duplicate opens as a single variant, so
  // duplicateId 12 leads to "/products/edit/12?variant=1". With neither there is no button.
  const existing = namesakeId ?? (duplicateId === undefined ? undefined : `${duplicateId}?variant=1`);
  // An unconfirmed save locks the fields even when nothing is running, because the same request
  // has to be repeated before anything is changed. The retry button stands outside the paused
  // fields and so remains usable.
  const isLocked = uploading.busy || saving.isSaving || saving.isPending || saving.barcodeQuestion !== undefined;
  return (
    <>
      {saving.barcodeQuestion && <BarcodeChangeConfirmation {...saving.barcodeQuestion} />}
      <UnsavedChangesDialog
        open={destination !== undefined}
        description="What you have entered for this product is not saved yet."
        onDiscard={() => leave(destination ?? PRODUCTS)}
        onCancel={() => setDestination(undefined)}
      />
      {variantOnly && product && (
        <Note action="Open master product" onAction={() => askAndLeave(`/products/edit/${product.id}`)}>
          You are editing one variant of this product. To add, edit or delete its other variants, open the master
          product.
        </Note>
      )}
      <BarcodeChangeNotice changes={barcodeChanges(form.typed.rows, variants)} />
      {form.problem && (
        <div className="flex items-center gap-2">
          <ErrorLine className="flex-1">{form.problem.message}</ErrorLine>
          {existing !== undefined && (
            <Button onClick={() => askAndLeave(`/products/edit/${existing}`)}>Open existing product</Button>
          )}
        </div>
      )}
      {saving.isPending && !saving.isSaving && (
        // The rest of the page is locked, and may be scrolled far down.
        <Note action="Retry saved request" onAction={saving.retrySave} autoFocus>
          {isShared ? "The server result is unconfirmed." : "It is not known yet whether this was saved."} Retry this
          same save before making more changes.
        </Note>
      )}
      <PausedFields
        ref={page}
        data-product-form
        disabled={isLocked}
        className="relative grid min-w-0 gap-2.5"
        onKeyDownCapture={keepCodesOut}
      >
        <ProductTableLayout
          type={type}
          product={product}
          typed={form.typed}
          start={form.start}
          isPurchased={isPurchased}
          problem={form.problem}
          edits={form.edits}
          canAdd={canFeature("Products", "create")}
          isSaving={saving.isSaving}
          onRemoveRow={removeRow}
          onUpload={upload}
          onSave={save}
          onBack={() => askAndLeave(PRODUCTS)}
          onCancel={() => leave(PRODUCTS)}
        />
      </PausedFields>
    </>
  );
}

interface NoteProps {
  action: string;
  onAction(): void;
  autoFocus?: boolean;
  children: ReactNode;
}

function Note({ action, onAction, autoFocus, children }: NoteProps) {
  return (
    <div role="note" className="card flex items-center gap-3 px-3.5 py-2">
      <p className="min-w-0 flex-1">{children}</p>
      <Button autoFocus={autoFocus} onClick={onAction}>
        {action}
      </Button>
    </div>
  );
}

/**
 * Finds the first usable field of a row, for a problem that names the row but no field that can be
 * reached.
 */
const FIELD = ":is(input, select, textarea):enabled";

/** Leads to what has to be mended on the form; the keyboard goes on at the save button where nothing is named. */
function showProblem({ rows = [], field }: FormProblem, form: HTMLElement | null): void {
  // Only the first row is led to: of "row-1" and "row-0", in this order, that is "row-1".
  const [key] = rows;
  // Escaping lets a key hold characters that mean something in a selector. A row that isn't on the
  // page gives no area, and then no target either.
  const area = key === undefined ? form : form?.querySelector(`#${CSS.escape(`variant-row-${key}`)}`);
  const named = field && area?.querySelector<HTMLElement>(`[name="${CSS.escape(field)}"]:enabled`);
  // The named field goes first. If it is missing or disabled, the row's first usable field takes
  // its place, or the save button where no row was given.
  const target = named || (key === undefined ? saveButton(form) : area?.querySelector<HTMLElement>(FIELD));
  // While the form is locked, what unlocks it has the keyboard.
  if (!target || target.matches(":disabled")) return;
  // The browser's own jump to the field is held back, so that the smooth scroll below is the only
  // movement.
  target.focus({ preventScroll: true });
  target.scrollIntoView({ behavior: "smooth", block: "center" });
}
