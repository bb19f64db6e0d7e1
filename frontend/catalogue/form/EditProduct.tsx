/*
 * Opens the product form for the id in the address and keeps it on that target until changing is
 * harmless or confirmed. `EditProduct` holds the target shown, which may lag behind the address;
 * `OpenedForm` looks it up once and holds the result.
 */
import { useState } from "react";
import { Link, useNavigate, useParams, useSearchParams } from "react-router";
import { activeVariantsOf } from "../../../shared/catalogue/variants";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { UnsavedChangesDialog, useGlobalDirty } from "../../kit";
import { useProducts } from "../provider/products";
import { CatalogueGate } from "./CatalogueGate";
import type { OpenedProduct } from "./formTypes";
import { SingleProductForm } from "./SingleProductForm";

interface Target {
  id: string;
  variantOnly: boolean;
}

/** Edits the product or the variant that the address names. */
export function EditProduct() {
  const { id = "" } = useParams();
  const variantOnly = useSearchParams()[0].get("variant") === "1";
  // The target on screen, not always the one in the address: with unsaved changes the two differ
  // until somebody chooses to discard or to stay.
  const [shown, show] = useState<Target>({ id, variantOnly });
  const { isDirty } = useGlobalDirty();
  const navigate = useNavigate();

  // A product and a variant can have the same number, and so the same tab.
  const isOther = shown.id !== id || shown.variantOnly !== variantOnly;
  if (isOther && !isDirty) show({ id, variantOnly });
  // Puts the address back to the form that is still open, replacing the history entry instead of
  // adding one.
  const stay = () => navigate(`/products/edit/${shown.id}${shown.variantOnly ? "?variant=1" : ""}`, { replace: true });
  return (
    <>
      <UnsavedChangesDialog open={isOther && isDirty} onDiscard={() => show({ id, variantOnly })} onCancel={stay} />
      <CatalogueGate key={`${shown.id} ${shown.variantOnly}`}>
        {(onOver) => <OpenedForm target={shown} onOver={onOver} />}
      </CatalogueGate>
    </>
  );
}

/** Copies the product when it is opened: the form goes on with that, whatever happens to the catalogue. */
function OpenedForm({ target, onOver }: { target: Target; onOver(): void }) {
  const { productList, variantList } = useProducts();
  // This copy is dropped only when the gate's key changes and mounts everything anew; without that
  // key the next product would show the last one's data.
  const [held, hold] = useState<OpenedProduct>();
  const opened = held ?? findOpened(target, productList, variantList);
  if (opened && !held) hold(opened);
  if (opened) return <SingleProductForm opened={opened} onOver={onOver} />;
  return (
    <div className="card grid justify-items-center gap-2 p-8">
      <p>Product not found.</p>
      <Link to="/products" className="text-accent">
        ← Back to products
      </Link>
    </div>
  );
}

/**
 * Without `variantOnly`, id 7 means live product 7, else the live product of variant 7, even if
 * that variant is deleted. With it, only a variant that isn't deleted counts, and the result holds
 * no other. An id that is no number matches nothing.
 */
export function findOpened(
  { id, variantOnly }: Target,
  products: readonly ProductHeader[],
  variants: readonly Variant[],
): OpenedProduct | undefined {
  const live = (productId: number | undefined) =>
    products.find((product) => product.id === productId && !product.deletedAt);
  const named = variantOnly ? undefined : live(Number(id));
  const variant = variants.find((other) => other.id === Number(id) && !(variantOnly && other.deletedAt));
  const product = named ?? live(variant?.productId);
  if (!product) return undefined;
  const own = activeVariantsOf(variants, product.id);
  return { product, variants: variantOnly ? own.filter((other) => other.id === variant?.id) : own, variantOnly };
}
