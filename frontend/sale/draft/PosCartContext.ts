import { createContext } from "react";
import type { CartLine } from "../../../shared/records/sale";

/** How lines are delivered from the godown or from the shop. */
export interface GodownSwitch {
  deliver(cartId: string, fromGodown: boolean): void;
  /** What a line can be delivered with from where it doesn't come from now. */
  stockElsewhere(line: CartLine): number;
}

/** What the screen hands the cart panel and the details of its lines. */
export interface PosCart {
  /** The `cartId` of the current line; empty for none. */
  selectedId: string;
  select(cartId: string): void;
  /** Sets the trade offer of one line: rupees per unit, or a percentage. */
  trade(cartId: string, value: number, mode: "pkr" | "percent"): void;
  /** Absent while it isn't offered. */
  godown?: GodownSwitch;
}

export const PosCartContext = createContext<PosCart>({
  selectedId: "",
  select: () => undefined,
  trade: () => undefined,
});
