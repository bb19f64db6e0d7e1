/*
 * Draws a titled block on the browser's own `details` element, which does the folding without any
 * state here. Blocks start open, and the arrow turns by a style that follows the open state.
 */
import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";

/** A block of settings that its title folds away. */
export function DesignerSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <details open aria-label={title} className="group/section border-t border-line first:border-t-0">
      <summary className="flex items-center justify-between py-2 font-strong">
        {title}
        <ChevronDown size={15} className="text-muted group-open/section:rotate-180" aria-hidden />
      </summary>
      <div className="grid gap-2.5 pb-3">{children}</div>
    </details>
  );
}
