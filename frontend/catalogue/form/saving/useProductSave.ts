import { useRef, useState } from "react";
import type { BusinessType } from "../../../../shared/catalogue/businessTypes";
import { type ProductEdit, saveProduct } from "../../../../shared/events/product";
import { useAuth } from "../../../core/auth";
import { desktopMessage } from "../../../core/desktopMessage";
import { useShop } from "../../../core/shopServer/useShop";
import { Unconfirmed } from "../../../core/store/performEvent";
import { useFeatureGuard } from "../../../kit";
import { useProducts } from "../../provider/products";
import { formProblem, lossText } from "../formChecks";
import { type FormProblem, type OpenedProduct, type SaveStatus, statusOf, type VariantRow } from "../formTypes";
import type { useTypedProduct } from "../useTypedProduct";
import { finalRows } from "../variants/finalRows";
import { type BarcodeChange, barcodeChanges } from "../variants/rowCodes";
import { namesakeOf } from "../variants/variantChecks";
import { productEdit } from "./productEdit";

interface Context {
  opened: OpenedProduct;
  type: BusinessType;
  form: ReturnType<typeof useTypedProduct>;
  /** Shows why the form can't be saved. */
  refuse(problem: FormProblem): void;
  /** Called once the product is stored, with the variants whose code was changed, and what is sold at a loss. */
  onSaved(status: SaveStatus, recoded: readonly BarcodeChange[], loss: string | undefined): void;
}

/** The second half of a double click answers nothing. */
const LOOK_MS = 700;
const NAMESAKE_HELP = "A new batch or size belongs there. Save again to add a second product of this name.";

/** An edit that was sent, with what there is to say once it is stored. */
interface Sent {
  edit: ProductEdit;
  rows: readonly VariantRow[];
}

/** Saving the form: the checks, the question before a barcode is changed, and an edit that nobody has confirmed. */
export function useProductSave({ opened, type, form, refuse, onSaved }: Context) {
  const { user } = useAuth();
  const { productList, variantList } = useProducts();
  const shop = useShop("catalogue");
  const may = useFeatureGuard("Products");
  const isUnderWay = useRef(false);
  const [isSaving, setSaving] = useState(false);
  /** Barcodes that only change once somebody has typed that they shall. */
  const [asked, ask] = useState<{ status?: SaveStatus; changes: readonly BarcodeChange[] }>();
  /** The existing product of the same name that was named, and when: the next save adds another one. */
  const named = useRef<{ id: number; at: number }>(undefined);
  /** Only the same edit again tells whether it was stored. */
  const [unconfirmed, setUnconfirmed] = useState<Sent>();

  const send = async ({ edit, rows }: Sent, otherwise: string) => {
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    setSaving(true);
    try {
      await shop.perform(saveProduct, edit);
      setUnconfirmed(undefined);
      onSaved(statusOf(rows), barcodeChanges(rows, opened.variants), lossText(rows, opened.variants));
    } catch (failure) {
      setUnconfirmed(failure instanceof Unconfirmed ? { edit, rows } : undefined);
      refuse({ message: desktopMessage(failure, otherwise) });
    }
    isUnderWay.current = false;
    setSaving(false);
  };

  /** With a status for all variants, or each with the one that it has on the form. */
  const save = async (status?: SaveStatus, isConfirmed = false) => {
    if (isUnderWay.current || !may(opened.product ? "edit" : "create")) return;
    const typed = status ? { ...form.typed, rows: form.typed.rows.map((row) => ({ ...row, status })) } : form.typed;
    const wrong = formProblem(typed, type);
    if (wrong) return refuse(wrong);
    if (typed.rows.some(({ id }) => id === undefined) && !may("create")) return;

    const catalogue = { products: productList, variants: variantList };
    const { rows, problem } = finalRows(typed, opened, form.removedIds, catalogue, type);
    if (problem) return refuse(problem);
    const namesake = opened.product ? undefined : namesakeOf(typed.header.name, productList, variantList);
    if (namesake && named.current?.id !== namesake.id) named.current = { id: namesake.id, at: performance.now() };
    if (namesake && named.current && performance.now() - named.current.at < LOOK_MS) {
      const message = `${namesake.name} is in Products already. ${NAMESAKE_HELP}`;
      return refuse({ message, field: "name", namesakeId: namesake.id });
    }
    const changes = barcodeChanges(rows, opened.variants);
    if (changes.length > 0 && user?.role !== "admin") {
      return refuse({ message: "Only an administrator can change an existing barcode." });
    }
    if (changes.length > 0 && !isConfirmed) {
      form.setRows(rows);
      ask({ status, changes });
      return;
    }
    const { removedIds, start } = form;
    const edit = {
      ...productEdit(opened, start, { ...typed, rows }, type),
      removedIds,
      userName: user?.name ?? "Unknown",
    };
    await send({ edit, rows }, "Product could not be saved.");
  };

  return {
    save,
    isSaving,
    isPending: unconfirmed !== undefined,
    retrySave: async () => unconfirmed && send(unconfirmed, "Product could not be confirmed."),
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
