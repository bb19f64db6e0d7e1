import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import type { FigureAnswer, FigureAsked, FigureName } from "../../../shared/bridge/figureMethods";
import type { StorageKey } from "../../../shared/records/stored";
import { desktopMessage } from "../../core/desktopMessage";
import { subscribeDataKeys } from "../../core/store/storeClient";
import { useWhileShown } from "../../kit";
import { askFigures } from "./askFigures";
import { followFigures } from "./followFigures";

/** What the figures are made of. */
const KEYS: readonly StorageKey[] = [
  "pos_completed_orders",
  "pos_returns",
  "pos_products",
  "pos_variants",
  "pos_stock_moves",
  "pos_purchases",
  "pos_suppliers",
  "pos_customers",
  "pos_ledger_txns",
  "pos_cash_txns",
  "pos_expenses",
  "pos_day_closes",
];

let changes = 0;

function followShop(changed: () => void): () => void {
  return subscribeDataKeys(KEYS, () => {
    changes += 1;
    changed();
  });
}

interface Figured<Name extends FigureName> {
  /** The last answer: it stays until there is a new one. */
  value?: FigureAnswer<Name>;
  /** Whether it is the answer to what is asked now. */
  isCurrent: boolean;
  /** Why there is no answer, as a sentence for the user; else empty. */
  problem: string;
}

/**
 * What the shop has sold, earned and has in stock, by the names and questions of `Figures`. It follows the shop while the
 * screen is shown. Nothing is asked for without a question.
 */
export function useFigures<Name extends FigureName>(name: Name, asked: FigureAsked<Name> | null): Figured<Name> {
  const question = asked && JSON.stringify(asked);
  const [last, setLast] = useState<{ question: string; value?: FigureAnswer<Name>; problem: string }>();
  const following = useRef<ReturnType<typeof followFigures>>(undefined);
  const version = useWhileShown(useSyncExternalStore(followShop, () => changes));

  useEffect(() => {
    if (!question) return;
    const ask = () =>
      askFigures(name, JSON.parse(question) as FigureAsked<Name>).then(
        (value) => ({ question, value, problem: "" }),
        (error: unknown) => ({ question, problem: desktopMessage(error, "These figures could not be worked out.") }),
      );
    const followed = followFigures(ask, setLast);
    following.current = followed;
    return () => followed.end();
  }, [name, question]);

  const answeredVersion = useRef(version);
  useEffect(() => {
    if (answeredVersion.current !== version) following.current?.renew();
    answeredVersion.current = version;
  }, [version]);

  const isCurrent = last !== undefined && last.question === question;
  return { value: question ? last?.value : undefined, isCurrent, problem: isCurrent ? last.problem : "" };
}
