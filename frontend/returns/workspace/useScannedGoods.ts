import { codeMeaning, useProducts } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { useScannedCodes } from "../../kit";

/** Takes the goods that are scanned while a return is worked on: the catalogue knows their codes. */
export function useScannedGoods(onScan: (code: string) => void, isOn?: boolean): void {
  const { products } = useProducts();
  useScannedCodes(onScan, (text) => codeMeaning(products, text, "takeBack", getScaleBarcode()) !== undefined, isOn);
}
