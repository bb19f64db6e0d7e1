import type { ReactNode } from "react";
import type { Tone } from "../../kit";

/** A pill in one of the colours of summary figures. */
export function ToneBadge({ tone, children }: { tone: Tone; children: ReactNode }) {
  return <span className={`badge tone tone-${tone} tone-badge`}>{children}</span>;
}
