import { ChevronDown, RotateCcw } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "../IconButton";

interface Props {
  title: string;
  /** Puts everything in the section back to how it is at first. */
  onReset?(): void;
  children: ReactNode;
}

/** A block of settings that its title folds away. */
export function DesignerSection({ title, onReset, children }: Props) {
  return (
    <details open aria-label={title} className="group/section relative border-t border-line first:border-t-0">
      <summary className="flex items-center justify-between py-2 font-strong">
        {title}
        <ChevronDown size={15} className="text-muted group-open/section:rotate-180" aria-hidden />
      </summary>
      {onReset && (
        <IconButton icon={RotateCcw} label="Reset to default" className="absolute! top-1 right-6" onClick={onReset} />
      )}
      <div className="grid gap-2.5 pb-3">{children}</div>
    </details>
  );
}
