/*
 * Opens an empty product form, with no variants handed in, behind the catalogue gate.
 */
import { CatalogueGate } from "./CatalogueGate";
import { SingleProductForm } from "./SingleProductForm";

const NOTHING = { variants: [], variantOnly: false };

export const AddProduct = () => (
  <CatalogueGate>{(onOver) => <SingleProductForm opened={NOTHING} onOver={onOver} />}</CatalogueGate>
);
