/*
 * Two plain notices for the top of the backup screen, one for a running backup and one for a risk.
 * Both have the role "status", so screen readers announce them without interrupting.
 */
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Spinner } from "../../kit";

/** What the backup that runs is doing. */
export function BackupProgress({ stage }: { stage: string }) {
  // The bar gets no value and so shows movement but no share done: all that is known here is the
  // text of the stage.
  return (
    <section role="status" className="card flex items-center gap-3 p-3.5">
      <Spinner className="text-accent" />
      <div className="min-w-0 flex-1">
        <p className="font-strong">{stage}</p>
        <p className="text-muted">Large backups can take a few minutes. Please keep the app open.</p>
        <progress aria-label={stage} className="mt-1.5 w-full" />
      </div>
    </section>
  );
}

/** Something about the backups that can cost the shop its data. */
export function BackupWarning({ title, children }: { title: string; children: ReactNode }) {
  return (
    <p role="status" className="flex gap-2.5 rounded-lg bg-warn-soft px-3.5 py-2.5 text-warn">
      <TriangleAlert size={16} className="mt-0.5 flex-none" aria-hidden />
      <span>
        <strong>{title}</strong> {children}
      </span>
    </p>
  );
}
