import type { MovementPage, MovementsAsked } from "../../bridge/figureMethods";
import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import type { StockMove } from "../../records/stock";
import type { ShopRecords } from "../shopRecords";
import { MovementList } from "./movementList";
import { addMove, addReturn, addSale } from "./movementSources";

/** What an article is called on its movements. */
export interface NamedArticle {
  id: number;
  name: string;
  sku: string;
}

export interface ShopMovements {
  list: MovementList;
  articles: readonly NamedArticle[];
  /** Nothing has ever changed the stock. */
  isEmpty: boolean;
}

/** One page of everything that changed the stock. */
export function stockMovement(shop: ShopRecords, asked: MovementsAsked): MovementPage {
  // What was there of a product follows from all that ever happened to it.
  const { list, articles, isEmpty } = shop.movements(asked.product ? "" : asked.from);
  const names = new Set(articles.map(({ name }) => name));
  return { ...list.page(asked, (name) => names.has(name)), isEmpty };
}

interface Records {
  orders: readonly SaleOrder[];
  returns: readonly SaleReturn[];
  moves: readonly StockMove[];
  articles: readonly NamedArticle[];
}

/** The movements of a small shop, all of whose lists are at hand. */
export function movementsAtHand({ orders, returns, moves, articles }: Records): ShopMovements {
  const list = new MovementList();
  orders.forEach((sale, place) => {
    addSale(list, sale, place);
  });
  returns.forEach((entry, place) => {
    addReturn(list, entry, place);
  });
  moves.forEach((move, place) => {
    addMove(list, move, place);
  });
  list.nameArticles(articles);
  return { list, articles, isEmpty: list.length === 0 };
}
