/*
 * Lets a shop add products, customers and suppliers from another shop's backup, or explains why it
 * can't when its records are shared. All data and actions come from useBackupTransfer; what is
 * drawn here follows its state. The password and file button are there from the start, the choices
 * come once a backup has a name, and the outlook with its confirm button comes once there is a
 * preview. Whether work is under way is passed up to the parent through an effect.
 */
import { FolderOpen } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import type { TransferPlan } from "../../../shared/backup/backupTransfer";
import { useAuth } from "../../core/auth";
import { hasHost } from "../../core/bridge";
import { howMany } from "../../core/text/format";
import { Button, Card, Checkbox, ErrorLine, FileField, PasswordField } from "../../kit";
import { OtherNames } from "../OtherNames";
import { useBackupTransfer } from "./useBackupTransfer";

interface Props {
  /**
   * Told false whenever the effect below is cleaned up, so a change from idle to busy arrives as
   * false and then true. The receiver should take the last call as the state and not count calls.
   */
  onBusyChange(isBusy: boolean): void;
}

/** Adds goods and people from the backup of another shop. A shop with several counters keeps its records elsewhere. */
export function BackupTransfer(props: Props) {
  // The transfer sits in a component of its own because hooks can't follow an early return. In a
  // shared shop its state and effect therefore never come into being.
  if (!useAuth().isShared) return <Transfer {...props} />;
  return (
    <p className="card p-3.5">
      Add items from a backup is available for Single PC shops. For a new, empty Main Server shop, use Bring existing
      shop data in Settings → System. Shared shop data is never merged into this PC's local copy.
    </p>
  );
}

function Transfer({ onBusyChange }: Props) {
  const transfer = useBackupTransfer();
  const { name, options, setOptions, preview, isBusy, error, news } = transfer;
  // Clicked by the button when there is no host. That way takes only .json and makes no use of the
  // password, while the host's way hands the password on with the chosen path.
  const input = useRef<HTMLInputElement>(null);

  // Calls the newest onBusyChange without being a dependency of the effect, so a parent that
  // passes a new function at each render does not set the effect off again.
  const announce = useEffectEvent(onBusyChange);
  useEffect(() => {
    announce(isBusy);
    // Without this a parent would go on believing that work is under way if the card were removed
    // in the middle of it.
    return () => announce(false);
  }, [isBusy]);

  // Stock only means something together with products: its box is locked while products are
  // unticked, though its tick is kept, and it does not count towards enabling the preview button.
  // With stock ticked and the three kinds unticked, that button stays disabled.
  return (
    <Card
      title="Kavro POS backup — add selected items"
      subtitle="Add products, customers or suppliers from a same-business shop. Existing barcodes and phone numbers are skipped. Records without a barcode or phone are skipped. Sales, balances, users, roles and settings stay in their own shop."
    >
      <div className="grid justify-items-start gap-3">
        <div className="w-full max-w-96">
          <PasswordField
            label="Backup file password (.mrvb only)"
            hint="Use the password set when this backup was created. Plain .json backups do not need a password."
            autoComplete="off"
            disabled={isBusy}
            value={transfer.password}
            onChange={transfer.setPassword}
          />
        </div>
        <Button
          icon={FolderOpen}
          disabled={isBusy}
          onClick={hasHost() ? transfer.choose : () => input.current?.click()}
        >
          Choose .json / .mrvb backup
        </Button>
        <FileField ref={input} accept=".json" onChoose={(file) => file && void transfer.take(file)} />
        {name !== undefined && (
          <>
            <p className="font-strong">{name}</p>
            <fieldset disabled={isBusy} className="flex flex-wrap gap-x-5 gap-y-2">
              <legend className="sr-only">What to add</legend>
              {(["products", "customers", "suppliers"] as const).map((kind) => (
                <Checkbox
                  key={kind}
                  label={kind}
                  checked={options[kind]}
                  disabled={isBusy}
                  onChange={(checked) => setOptions({ [kind]: checked })}
                />
              ))}
              <Checkbox
                label="Bring stock quantities (otherwise start at 0)"
                checked={options.stock}
                disabled={isBusy || !options.products}
                onChange={(stock) => setOptions({ stock })}
              />
            </fieldset>
            <Button
              disabled={isBusy || !(options.products || options.customers || options.suppliers)}
              onClick={transfer.look}
            >
              Preview items
            </Button>
          </>
        )}
        {preview && <Outlook {...preview} isBusy={isBusy} onAdd={transfer.add} />}
        <ErrorLine className="w-full">{error}</ErrorLine>
        <p role="status" className="w-full rounded-lg bg-good-soft px-3 py-2 text-good empty:hidden">
          {news}
        </p>
      </div>
    </Card>
  );
}

/**
 * Filled by spreading the whole preview, so the plan's counts and the barcodes that mean other
 * goods arrive under their own names. The remembered shop data comes along too and is ignored
 * here.
 */
interface OutlookProps extends Pick<TransferPlan, "counts" | "otherNames"> {
  isBusy: boolean;
  onAdd(): void;
}

function Outlook({ counts, otherNames, isBusy, onAdd }: OutlookProps) {
  const { products, variants, customers, suppliers, skipped } = counts;
  // Kinds with nothing to add are listed as well, so a zero tells somebody that a ticked kind
  // brings nothing.
  const added = [
    howMany(products, "product"),
    howMany(variants, "variant"),
    howMany(customers, "customer"),
    howMany(suppliers, "supplier"),
  ];
  // The confirm button counts variants and not products, so 2 variants, 0 customers and 0
  // suppliers enable it, while skipped records alone leave it disabled.
  return (
    <section
      aria-label="What will be added"
      className="grid w-full justify-items-start gap-2 rounded-xl border border-line p-3"
    >
      <p>{`To add: ${added.join(", ")}. Skip: ${skipped}. Customers and suppliers start with zero balances.`}</p>
      {otherNames.length > 0 && (
        <div className="grid w-full gap-1.5">
          <p>
            {`${howMany(otherNames.length, "barcode")} of the backup ${otherNames.length === 1 ? "means another product" : "mean other products"} here. These are left out:`}
          </p>
          <OtherNames names={otherNames} />
        </div>
      )}
      <p className="text-muted">A safety backup is saved first. Existing records will be kept.</p>
      <Button variant="main" busy={isBusy} disabled={variants + customers + suppliers === 0} onClick={onAdd}>
        {isBusy ? "Adding items…" : "Confirm and add items"}
      </Button>
    </section>
  );
}
