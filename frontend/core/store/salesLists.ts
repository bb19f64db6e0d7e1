import { useEffect, useState } from "react";
import type { SalesFilter, SalesSums } from "../../../shared/bridge/storeChannel";
import { withTimes } from "../../../shared/day/recordTime";
import type { TimedSale } from "../providers/orders";
import { querySalesPage, querySalesSums } from "./historyQueries";

interface Answered<Value> {
  /** The last answer: it stays until there is a new one. */
  value?: Value;
  /** Whether it is the answer to what is asked now. */
  isCurrent: boolean;
  hasFailed: boolean;
}

let lastAnswer: Promise<unknown> = Promise.resolve();

/** One question at a time: of what is typed while the store searches, only the last text is searched for. */
function askInTurn<Value>(isWanted: () => boolean, ask: () => Promise<Value>): Promise<Value | undefined> {
  const answer = lastAnswer.then(() => (isWanted() ? ask() : undefined));
  lastAnswer = answer.catch(() => undefined);
  return answer;
}

/** Asked again whenever `renewal` changes. */
function useAnswer<Question, Value>(
  question: Question | null,
  ask: (question: Question) => Promise<Value>,
  renewal: unknown,
): Answered<Value> {
  const asked = question && JSON.stringify(question);
  const [last, setLast] = useState<{ asked: string; value?: Value }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a renewal asks again without being part of the question
  useEffect(() => {
    if (!asked) return setLast(undefined);
    let isWanted = true;
    askInTurn(
      () => isWanted,
      () => ask(JSON.parse(asked)),
    ).then(
      (value) => isWanted && setLast({ asked, value }),
      () => isWanted && setLast({ asked }),
    );
    return () => {
      isWanted = false;
    };
  }, [asked, ask, renewal]);

  const isCurrent = last !== undefined && last.asked === asked;
  return { value: asked ? last?.value : undefined, isCurrent, hasFailed: isCurrent && last.value === undefined };
}

interface PageQuestion {
  filter: SalesFilter;
  page: number;
  pageSize: number;
}

async function askForPage({ filter, page, pageSize }: PageQuestion): Promise<{ count: number; sales: TimedSale[] }> {
  const { count, sales } = await querySalesPage(filter, page, pageSize);
  return { count, sales: withTimes(sales) };
}

/** A page of the sales that fit, of any age and the newest first. Nothing is asked for without a question. */
export const useSalesPage = (question: PageQuestion | null, renewal: unknown) =>
  useAnswer(question, askForPage, renewal);

/** What all sales that fit come to. */
export const useSalesSums = (filter: SalesFilter | null, renewal: unknown): Answered<SalesSums> =>
  useAnswer(filter, querySalesSums, renewal);
