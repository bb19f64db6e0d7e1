/*
 * Shows the summary of an opened backup for a last look before it is restored: the shop, its
 * owner, three counts, and when and from where it was made. It changes nothing itself; the button
 * hands over to the parent, whose busy flag then brings up the spinner and the other label.
 */
import { ArchiveRestore, CircleCheck } from "lucide-react";
import type { BackupSummary } from "../../../shared/backup/backupDocument";
import { grouped } from "../../../shared/money/grouped";
import { Button, Spinner } from "../../kit";
import { dateLabel } from "../rules/backupTexts";

interface Props {
  backup: BackupSummary;
  busy: boolean;
  /**
   * The press leads straight to the parent, with no further question asked here.
   */
  onRestore(): void;
}

/** Whose shop an opened backup is. */
export function FoundShop({ backup, busy, onRestore }: Props) {
  const { shopName, owner, products, sales, customers, exportedAt, source } = backup;
  // The keys are the titles on the screen, and Object.entries gives them in the order written
  // here, so both wording and order are changed in this line.
  const figures = { Products: products, Sales: sales, Customers: customers };
  // The date can come out empty, in which case "Made on" and the dot are left out and the source
  // stands alone.
  const madeOn = dateLabel(exportedAt);
  return (
    <section className="card grid gap-3.5 p-4.5">
      <p className="flex items-center gap-2 font-semibold text-good">
        <CircleCheck size={16} aria-hidden />
        Backup is readable
      </p>
      <div>
        <h2 className="text-2xl font-heavy tracking-tight wrap-anywhere">{shopName}</h2>
        {owner && <p className="text-muted wrap-anywhere">Owner: {owner}</p>}
      </div>
      <dl className="grid grid-cols-3 gap-2.5">
        {Object.entries(figures).map(([title, count]) => (
          <div key={title} className="flex flex-col-reverse rounded-lg bg-soft px-3 py-2">
            <dt className="text-sm text-muted">{title}</dt>
            <dd className="text-xl font-heavy">{grouped(count)}</dd>
          </div>
        ))}
      </dl>
      <p className="text-muted wrap-anywhere" title={source}>
        {madeOn && `Made on ${madeOn} · `}
        {source}
      </p>
      <p>Review the shop details and optionally set new passwords, then sign in.</p>
      {busy && <Spinner label="Large backups can take a few minutes. Please keep the app open." />}
      <Button size="lg" variant="main" icon={ArchiveRestore} autoFocus busy={busy} onClick={onRestore}>
        {busy ? "Restoring…" : "Restore this shop"}
      </Button>
    </section>
  );
}
