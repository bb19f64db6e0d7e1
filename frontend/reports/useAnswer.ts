import { useEffect, useState } from "react";
import type { FigureAsked, FigureName } from "../../shared/bridge/figureMethods";
import { useFigures } from "./figures/useFigures";

/** Figures that can be asked for again where that has failed. `Answered` shows them. */
export function useAnswer<Name extends FigureName>(name: Name, asked: FigureAsked<Name>) {
  // After a moment without a question, the same one is asked anew.
  const [isResting, setResting] = useState(false);
  useEffect(() => {
    if (isResting) setResting(false);
  }, [isResting]);
  return { ...useFigures(name, isResting ? null : asked), retry: () => setResting(true) };
}
