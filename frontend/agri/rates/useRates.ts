/*
 * Holds what is typed on the rates page and turns it into one rate order. Typed rates are kept by
 * row key apart from the stored catalogue until they are saved. Saving builds the order and, by
 * its day, either puts it in the schedule or applies it at once. Only a save that succeeds empties
 * the fields; a failed one leaves them for another try.
 */
import { useMemo, useState } from "react";
import { scheduleRates } from "../../../shared/events/rateOrder";
import { ratesToChange } from "../../../shared/events/rateOrderChanges";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { howMany } from "../../core/text/format";
import { useCalendarDay } from "../../core/useCalendarDay";
import { useAction, useDirtyGuard, useWhileShown } from "../../kit";
import { applyRateOrder } from "./applyRateOrder";
import { rateRows, type TypedRates, typedOrder } from "./rateRows";
import { NEEDS_ADMINISTRATOR, useNeedsAdministrator } from "./useWaitingRates";

/** Of what is typed: sent again unchanged, it is the same order. */
const newEntry = () => ({ id: crypto.randomUUID(), at: new Date().toISOString() });

/** The rates of all packs, and the new ones that are typed for them. */
export function useRates() {
  const { user, isShared } = useAuth();
  const needsAdministrator = useNeedsAdministrator();
  const catalogue = useProducts();
  const products = useWhileShown(catalogue.products);
  const rows = useMemo(() => rateRows(products), [products]);
  const today = useCalendarDay();
  const [chosenDay, setEffective] = useState<string>();
  // Until a day is chosen this follows the calendar, so a page left open past midnight doesn't
  // keep yesterday.
  const effective = chosenDay ?? today;
  const [typed, setTyped] = useState<Readonly<Record<string, TypedRates>>>({});
  const [entry, setEntry] = useState(newEntry);
  const saving = useAction("Rates could not be saved.", showToast.error);
  // A field that was typed in and emptied again leaves its key behind with empty texts; it neither
  // counts nor holds up leaving the page.
  const count = Object.values(typed).filter(({ rate, notified }) => rate || notified).length;
  useDirtyGuard(count > 0);

  const save = () =>
    void saving.run(async () => {
      const order = typedOrder(rows, typed, { ...entry, effective, today, user: user?.name || "Staff" });
      // Days are year-first texts, so comparing them as text gives their order: "2026-03-20" is
      // after "2026-03-14".
      if (effective > today) {
        // What can't be done then is better said now.
        ratesToChange(order, { products: catalogue.productList, variants: catalogue.variantList }, today);
        await performEvent(scheduleRates, order);
        showToast.info(
          `New rates saved for ${effective}; they apply ${needsAdministrator ? `then, ${NEEDS_ADMINISTRATOR}` : "on that day"}.`,
        );
      } else {
        const changes = await applyRateOrder(order, { isShared, isScheduled: false });
        showToast.success(`${howMany(changes.length, "rate")} updated`);
      }
      // Reached only if nothing above has thrown. The new entry keeps the next order from passing
      // for the one just saved.
      setTyped({});
      setEntry(newEntry());
    });

  return {
    rows,
    typed,
    type(key: string, rates: TypedRates) {
      // Merged into what the row has, so typing a notified rate keeps the rate typed before it.
      setTyped((known) => ({ ...known, [key]: { ...known[key], ...rates } }));
      setEntry(newEntry());
    },
    count,
    today,
    effective,
    setEffective(day: string) {
      // This calls the state's setter, not the method around it. Another day makes another order,
      // hence the new entry.
      setEffective(day);
      setEntry(newEntry());
    },
    isSaving: saving.busy,
    save,
  };
}

export type Rates = ReturnType<typeof useRates>;
