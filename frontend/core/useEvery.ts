import { useCallback, useEffect, useEffectEvent, useRef } from "react";

/**
 * Runs `work` at once and then every so often while the screen is there, never two at a time; `null` milliseconds: not
 * now. `take` gets each answer, but none that comes after the end. Another `question` starts anew, and no answer to the
 * one before is taken. What it returns runs `work` out of turn, for when something is known to have changed.
 */
export function useEvery<Answer>(
  milliseconds: number | null,
  work: () => Answer | Promise<Answer>,
  take: (answer: Answer) => void = () => undefined,
  question?: unknown,
): () => void {
  const ask = useEffectEvent(work);
  const answered = useEffectEvent(take);
  const run = useRef(() => {});

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question starts anew
  useEffect(() => {
    if (milliseconds === null) return;
    let isOver = false;
    let isUnderWay = false;
    let isOutdated = false;
    const runNow = async () => {
      isUnderWay = true;
      try {
        do {
          isOutdated = false;
          const answer = await ask();
          if (!isOver) answered(answer);
        } while (isOutdated && !isOver);
      } catch (error) {
        console.error("What is done every so often has failed.", error);
      } finally {
        isUnderWay = false;
      }
    };
    run.current = () => {
      if (isUnderWay) isOutdated = true;
      else void runNow();
    };
    void runNow();
    const timer = setInterval(() => isUnderWay || void runNow(), milliseconds);
    return () => {
      isOver = true;
      run.current = () => {};
      clearInterval(timer);
    };
  }, [milliseconds, question]);

  return useCallback(() => run.current(), []);
}
