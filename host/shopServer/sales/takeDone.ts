import type { SaleAnomaly } from "../../../shared/bridge/salesReview";
import { Refusal } from "../../../shared/refusal";
import { type Done, type DoneAnswer, wasTaken } from "../../../shared/shopServer/operations";
import { NOBODY, ShopTurn } from "../commands/shopTurn";
import type { Registration } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import type { ShopPeople } from "../people/shopPeople";
import { acceptPaidBack } from "./acceptPaidBack";
import { acceptSale } from "./acceptSale";
import { dayByClocks } from "./countedOn";
import { outlivedSale } from "./outlivedSale";

interface Tools {
  store: ShopStore;
  people: ShopPeople;
  now: () => number;
}

/** Takes what a counter has done by itself, whose clock is so much ahead. What is refused waits there for a person. */
export async function takeDone(
  { store, people, now }: Tools,
  registration: Registration,
  item: Done,
  clockAhead: number,
): Promise<DoneAnswer> {
  const id = item.kind === "sale" ? item.order.id : item.returnId;
  const caller = { counter: registration.counter, account: NOBODY, requestId: id };
  const shopOf = (turn: StoreTurn) => new ShopTurn(turn, caller, new Date(now()));
  try {
    await store.change(async (turn) => {
      const shop = shopOf(turn);
      if (item.kind === "paidBack") {
        const actor = await people.actor(item.cashier ?? "");
        shop.logAs({ at: new Date(item.at), actor, cause: `paid back ${id}`, isDone: true });
        await acceptPaidBack(shop, item);
        return;
      }
      shop.logSale(item.order, { actor: await people.actor(item.order.cashier), isDone: true });
      const { order, noticed } = item.outlived
        ? await outlivedSale(shop, item.order, item.outlived)
        : { order: item.order, noticed: [] };
      const unwelcome = await whyUnwelcome(people, registration, order.cashier);
      await acceptSale(shop, order, {
        noticed: unwelcome ? [{ type: unwelcome }, ...noticed] : noticed,
        // The PC that has taken another one's place goes by the server's days: there no close may pass the sale by.
        keepsDay: wasTaken(item) && registration.state !== "replaced",
        clockAhead,
      });
    });
    return { id, ok: true };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    const done = wasTaken(item) ? undefined : whenDone(item);
    const day = done && (await store.change((turn) => dayByClocks(shopOf(turn), done)));
    return { id, ok: false, error: error.message, code: error.code ?? "REFUSED", day };
  }
}

/** By the clock of the counter; nothing for a bill without a business date. */
function whenDone(item: Done): Parameters<typeof dayByClocks>[1] | undefined {
  const [day, time] = item.kind === "sale" ? [item.order.businessDate, item.order.time] : [item.businessDate, item.at];
  return day ? { day, time: Date.parse(time) } : undefined;
}

/** Why a counter or its cashier had no business selling. */
async function whyUnwelcome(
  people: ShopPeople,
  { state }: Registration,
  cashier: string,
): Promise<SaleAnomaly["type"] | undefined> {
  if (state !== "active") return state === "blocked" ? "counter_blocked" : "counter_replaced";
  return (await people.isBlocked(cashier)) ? "cashier_blocked" : undefined;
}
