import { createContext } from "react";

/** What the screen hands the cart panel and the details of its lines. */
export interface PosCart {
  /** The `cartId` of the current line; empty for none. */
  selectedId: string;
  select(cartId: string): void;
  /** Sets the trade offer of one line: rupees per unit, or a percentage. */
  trade(cartId: string, value: number, mode: "pkr" | "percent"): void;
  /** Delivers a line from the godown or from the shop; absent while that isn't offered. */
  godown?(cartId: string, fromGodown: boolean): void;
}

export const PosCartContext = createContext<PosCart>({
  selectedId: "",
  select: () => undefined,
  trade: () => undefined,
});
