import { findByCode, useProducts } from "../../catalogue";
import { useScannedCodes } from "../../kit";

/** Takes the goods that are scanned while a return is worked on: the catalogue knows their codes. */
export function useScannedGoods(onScan: (code: string) => void): void {
  const { products } = useProducts();
  useScannedCodes(onScan, (text) => findByCode(products, text) !== undefined);
}
