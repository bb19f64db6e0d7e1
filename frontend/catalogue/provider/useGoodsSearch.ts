import { useMemo } from "react";
import { getScaleBarcode } from "../../core/settings";
import { goodsSearch } from "../records/boxCodes";
import { useProducts } from "./products";

/** A typed search for records of goods, in which the code on a box may stand for what is in it. */
export function useGoodsSearch(text: string): string {
  const { products } = useProducts();
  return useMemo(() => goodsSearch(products, text, getScaleBarcode()), [products, text]);
}
