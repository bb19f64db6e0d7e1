/*
 * Offers the ways to import as cards and shows the panel of the chosen one below them, as a page
 * or embedded. `useMethods` decides which cards there are, `method` which panel is on show, and
 * `isBusy`, reported by the two backup panels, locks the cards. The spreadsheet wizard's state is
 * held here, above its panel, so that the backup panel can pass a file on to it.
 */
import { DatabaseBackup, FileSpreadsheet, Store } from "lucide-react";
import { useState } from "react";
import { useLocation } from "react-router";
import { useAuth } from "../core/auth";
import { Card, Page } from "../kit";
import { ChoiceCard } from "./ChoiceCard";
import { UniversalImport } from "./oldProgram/UniversalImport";
import { BackupTransfer } from "./otherBackup/BackupTransfer";
import { SharedShopNote } from "./SharedShopNote";
import { SpreadsheetImport } from "./spreadsheet/SpreadsheetImport";
import { useImportWizard } from "./spreadsheet/useImportWizard";
import "./import.css";

const METHODS = {
  backup: {
    icon: DatabaseBackup,
    title: "POS backup",
    text: "RAR, ZIP, database backup or DBF folder. Choose records after reading the backup.",
  },
  tabular: {
    icon: FileSpreadsheet,
    title: "CSV / Excel / JSON",
    text: "Choose a module, upload your file and match its columns.",
  },
  kavro: {
    icon: Store,
    title: "Kavro POS backup",
    text: "Add products, customers or suppliers from a .json / encrypted .mrvb backup. Preview first; existing records are kept.",
  },
};
type Method = keyof typeof METHODS;

/** The one place where records from elsewhere come into the shop: a page, and `embedded` a tab of the settings. */
export function DataImport({ embedded = false }: { embedded?: boolean }) {
  const { isShared, canFeature } = useAuth();
  const offered = useMethods();
  /** Whoever comes from Products has a list of them. */
  const { state } = useLocation() as { state: { method?: Method } | null };
  // The first method offered is the default, unless the link that led here named one. This is read
  // once, on mounting.
  const [method, choose] = useState<Method>(state?.method ?? offered[0] ?? "tabular");
  /** While a backup is read or imported, nobody goes elsewhere. */
  const [isBusy, setBusy] = useState(false);
  const wizard = useImportWizard();

  // A busy POS backup takes the cards away altogether; a busy Kavro backup leaves them in view but
  // disabled.
  const methods = (
    <>
      {!(isBusy && method === "backup") && (
        <Card title="Choose import method">
          <div className="grid gap-2.5 sm:grid-cols-3">
            {offered.map((each) => (
              <ChoiceCard
                key={each}
                icon={METHODS[each].icon}
                title={METHODS[each].title}
                isChosen={each === method}
                disabled={isBusy}
                onChoose={() => choose(each)}
              >
                {METHODS[each].text}
              </ChoiceCard>
            ))}
          </div>
        </Card>
      )}
      {method === "backup" && (
        <UniversalImport
          onBackupActiveChange={setBusy}
          onTabularFile={(file) => {
            // The file turned out to be a table. Busy is cleared along with the switch, so that
            // the cards return enabled, and the wizard then receives the file as if it had been
            // chosen there.
            choose("tabular");
            setBusy(false);
            wizard.handOver(file);
          }}
        />
      )}
      {method === "kavro" && <BackupTransfer onBusyChange={setBusy} />}
      {/* What was begun there stays while somebody looks at the other methods. */}
      <div hidden={method !== "tabular"}>
        <SpreadsheetImport wizard={wizard} />
      </div>
    </>
  );
  // A shop that is not shared gets the methods without a check of rights at this point.
  const mayImport = !isShared || canFeature("Products", "create");
  const panels = mayImport ? methods : <SharedShopNote />;
  if (embedded) return <div className="grid gap-2.5">{panels}</div>;
  return (
    <Page
      title="Data Import"
      subtitle={
        mayImport &&
        method === "tabular" &&
        `Import ${isShared ? "products from CSV, Excel or JSON files" : "records from CSV, Excel or JSON files into any module"}`
      }
    >
      {panels}
    </Page>
  );
}

export const DataImportSettings = () => <DataImport embedded />;

function useMethods(): Method[] {
  const { user, isShared, canFeature } = useAuth();
  const methods: Method[] = ["tabular"];
  // Put in front, so that it becomes the default where the host can read backups; "tabular" is in
  // the list regardless.
  if (window.posImporter && canFeature("Data Import", "create")) methods.unshift("backup");
  if (user?.role === "admin" && !isShared) methods.push("kavro");
  return methods;
}
