import { ArrowLeft, ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "../kit";

interface Props {
  onNext(): void;
  onBack(): void;
  /** What the main button says in place of "Continue". */
  children?: ReactNode;
}

/** The way on and the way back. The way on comes first for the keyboard. */
export function NavButtons({ onNext, onBack, children }: Props) {
  return (
    <div className="flex flex-row-reverse gap-2.5 pt-1">
      <Button variant="main" onClick={onNext} className="min-h-10 flex-1">
        {children ?? (
          <>
            Continue
            <ChevronRight aria-hidden />
          </>
        )}
      </Button>
      <Button icon={ArrowLeft} onClick={onBack} className="min-h-10 flex-1">
        Go Back
      </Button>
    </div>
  );
}
