import { rowsByArticle } from "../../../shared/catalogue/articles";
import { type Choice, fittingChoices } from "../../kit";
import type { PurchaseGoods } from "./purchaseGoods";

/** The entry that stands for the article which alone fits a typed text, whichever of its batches or units there are. */
export function onlyArticle(text: string, goods: PurchaseGoods): Choice | undefined {
  const fitting = fittingChoices(goods.choices, text);
  const items = fitting.flatMap(({ value }) => goods.find(value)?.item ?? []);
  return text.trim() && rowsByArticle(items).length === 1 ? fitting[0] : undefined;
}
