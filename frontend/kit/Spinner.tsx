import { LoaderCircle } from "lucide-react";
import { classes } from "./classes";

/** Turns while something is under way. With a label it stands for itself, without one it decorates a text. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
  const circle = <LoaderCircle size={16} className={classes("animate-spin", className)} aria-hidden />;
  if (!label) return circle;
  return (
    <span role="status" className="inline-flex items-center gap-2 text-muted">
      {circle}
      {label}
    </span>
  );
}
