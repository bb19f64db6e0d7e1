import { ChevronDown } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";

interface Props {
  count: number;
  /** The one on show. */
  shownId: string | undefined;
  isOpen: boolean;
  onToggle(): void;
  /** What there is to say while nothing is saved. */
  none: string;
  /** Each design in an element of its own; the one on show has `aria-current`. */
  children: ReactNode;
}

/** The designs that the shop saved. Their heading stays in sight, however long the list above it is. */
export function SavedDesignList({ count, shownId, isOpen, onToggle, none, children }: Props) {
  const list = useRef<HTMLDivElement>(null);
  const press = (heading: HTMLElement) => {
    const isBelow = (list.current?.getBoundingClientRect().top ?? 0) > heading.getBoundingClientRect().bottom + 1;
    if (isBelow) list.current?.scrollIntoView();
    else onToggle();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: also where another design is shown
  useEffect(() => {
    const shown = list.current?.querySelector("[aria-current]") ?? list.current;
    shown?.scrollIntoView({ block: "nearest" });
  }, [isOpen, shownId]);

  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={(event) => press(event.currentTarget)}
        className="sticky top-0 bottom-0 z-10 mt-3 flex h-9 w-full items-center justify-between border-y border-line bg-card font-semibold"
      >
        {count > 0 ? `My Templates (${count})` : "My Templates"}
        <ChevronDown size={15} className={isOpen ? "rotate-180" : undefined} aria-hidden />
      </button>
      {isOpen && (
        <div ref={list} className="design-choices scroll-mt-10 scroll-mb-10 pt-2">
          {count === 0 && <p className="text-sm text-muted">{none}</p>}
          {children}
        </div>
      )}
    </>
  );
}
