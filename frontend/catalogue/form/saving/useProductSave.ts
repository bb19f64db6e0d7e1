import { useRef, useState } from "react";
import type { BusinessType } from "../../../../shared/catalogue/businessTypes";
import { Refusal } from "../../../../shared/refusal";
import { useAuth } from "../../../core/auth";
import { desktopMessage } from "../../../core/desktopMessage";
import { type CatalogueEditCommand, sendProductEdit } from "../../../core/shopServer/catalogueCommand";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";
import { useFeatureGuard } from "../../../kit";
import { useProducts } from "../../provider/products";
import { formProblem } from "../formChecks";
import type { FormProblem, OpenedProduct, SaveStatus, VariantRow } from "../formTypes";
import type { useTypedProduct } from "../useTypedProduct";
import { finalRows } from "../variants/finalRows";
import { type BarcodeChange, barcodeChanges } from "../variants/rowCodes";
import { planProductSave } from "./planProductSave";
import { productEdit } from "./productEdit";
import { newServerIds, shopServerEdit } from "./shopServerEdit";

interface Context {
  opened: OpenedProduct;
  type: BusinessType;
  form: ReturnType<typeof useTypedProduct>;
  /** Shows why the form can't be saved. */
  refuse(problem: FormProblem): void;
  /** Called once the product is stored, with the variants whose code was changed. */
  onSaved(status: SaveStatus, recoded: readonly BarcodeChange[]): void;
}

/** Saving the form: the checks, the question before a barcode is changed, and both ways of storing. */
export function useProductSave({ opened, type, form, refuse, onSaved }: Context) {
  const { user } = useAuth();
  const { productList, variantList, suppliers } = useProducts();
  const may = useFeatureGuard("Products");
  const isUnderWay = useRef(false);
  const [isSaving, setSaving] = useState(false);
  /** Barcodes that only change once somebody has typed that they shall. */
  const [asked, ask] = useState<{ status: SaveStatus; changes: readonly BarcodeChange[] }>();
  /** A command to the shop server that nobody has answered. */
  const [pending, setPending] = useState<CatalogueEditCommand>();
  const ids = useRef(newServerIds());

  const run = async (work: () => Promise<void>, otherwise: string) => {
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    setSaving(true);
    try {
      await work();
    } catch (failure) {
      refuse({ message: desktopMessage(failure, otherwise) });
    }
    isUnderWay.current = false;
    setSaving(false);
  };

  const send = async (command: CatalogueEditCommand) => {
    setPending(command);
    try {
      await sendProductEdit(command);
    } catch (failure) {
      // Without a code no answer came: the server may have saved it, and only the same command tells.
      if (!(failure instanceof Refusal && failure.code)) throw failure;
      ids.current.request = crypto.randomUUID();
      setPending(undefined);
      throw failure;
    }
    setPending(undefined);
  };

  const store = async (rows: readonly VariantRow[], status: SaveStatus) => {
    const edit = productEdit(opened, form.start, { ...form.typed, rows }, type, status);
    if (user?.multiCounter) {
      await send(await shopServerEdit(edit, opened, { variants: variantList, suppliers }, ids.current));
      return;
    }
    const whole = { ...edit, removedIds: form.removedIds, userName: user?.name ?? "Unknown" };
    await withSerializedDataWrite({ products: "pos_products", variants: "pos_variants" }, (stored) =>
      planProductSave(stored, whole, new Date()),
    );
  };

  const save = async (status: SaveStatus, isConfirmed = false) => {
    if (isUnderWay.current || !may(opened.product ? "edit" : "create")) return;
    const wrong = formProblem(form.typed, type, status);
    if (wrong) return refuse(wrong);
    if (form.typed.rows.some(({ id }) => id === undefined) && !may("create")) return;

    const catalogue = { products: productList, variants: variantList };
    const { rows, problem } = finalRows(form.typed, opened, form.removedIds, catalogue, type);
    if (problem) return refuse(problem);
    const changes = barcodeChanges(rows, opened.variants);
    if (changes.length > 0 && user?.role !== "admin") {
      return refuse({ message: "Only an administrator can change an existing barcode." });
    }
    if (changes.length > 0 && !isConfirmed) {
      form.setRows(rows);
      ask({ status, changes });
      return;
    }
    await run(async () => {
      await store(rows, status);
      onSaved(status, changes);
    }, "Product could not be saved.");
  };

  return {
    save,
    isSaving,
    isPending: pending !== undefined,
    retrySave: () =>
      run(async () => {
        if (!pending) return;
        await send(pending);
        onSaved(pending.product.active ? "Active" : "Inactive", barcodeChanges(form.typed.rows, opened.variants));
      }, "Product could not be confirmed."),
    barcodeQuestion: asked && {
      changes: asked.changes,
      onCancel: () => ask(undefined),
      onConfirm: () => {
        ask(undefined);
        void save(asked.status, true);
      },
    },
  };
}
