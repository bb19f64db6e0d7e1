/*
 * Puts the inventory page together: export and actions on top, then the summary cards, the
 * filters, the chosen view and the recent activity. The list, its filters and the view come from
 * one inventory object that the parts read and change, so a press on a card or a filter reaches
 * the view below. The page itself keeps only which dialog is open and what was done since it was
 * opened.
 */
import { useState } from "react";
import { type Shop, useShop } from "../../core/shopServer/useShop";
import { ErrorLine, Page } from "../../kit";
import { ExportButtons, serializeCSV, useTableExport } from "../../printing";
import { ExpiryReport } from "../expiry/ExpiryReport";
import { InventoryActionsMenu } from "./actionMenus";
import { DamageDialog } from "./goods/DamageDialog";
import { RecentActivity, type StockActivity, type TimedActivity } from "./goods/RecentActivity";
import { TransferDialog } from "./goods/TransferDialog";
import { InventoryFilterBar } from "./InventoryFilterBar";
import { InventorySummary } from "./InventorySummary";
import { inventoryTable } from "./inventoryExport";
import { StockList } from "./StockList";
import { SerialsView } from "./serials/SerialsView";
import { SizeChart } from "./sizes/SizeChart";
import { type InventoryList, useInventory } from "./useInventory";

/**
 * One line of markup below renders either dialog, so both must accept the same props. The keys are
 * the names that openDialog takes.
 */
const DIALOGS = { transfer: TransferDialog, damage: DamageDialog };

/** What the shop has in stock, and where. */
export function Inventory() {
  const inventory = useInventory();
  // The dialogs and the expiry report work through this one handle, whose panel is shown above the
  // list.
  const stock = useShop("stock");
  const exportTable = useTableExport("Inventory");
  const [dialog, openDialog] = useState<keyof typeof DIALOGS | null>(null);
  const [activities, setActivities] = useState<readonly TimedActivity[]>([]);
  const { items, counts, filters, choose } = inventory;

  // Handed over as a function, so the rows are serialized when an export asks for them and not on
  // every render. It exports items, whichever view is open, and not just the page on show.
  const table = () => ({
    title: "Inventory",
    filename: "inventory.csv",
    csv: serializeCSV(inventoryTable(items)),
  });
  // Newest first, stamped with the time it is added. The list lives in this component's state and
  // is gone once the page is left.
  const addActivity = (activity: StockActivity) =>
    setActivities((known) => [{ ...activity, time: new Date() }, ...known]);

  const Dialog = dialog && DIALOGS[dialog];
  return (
    <Page
      title="Inventory Management"
      subtitle="Track and manage your stock levels"
      actions={
        <>
          <ExportButtons onExport={(format) => exportTable(format, table)} />
          <InventoryActionsMenu
            returnTo={inventory.returnTo}
            onTransfer={() => openDialog("transfer")}
            onDamage={() => openDialog("damage")}
          />
        </>
      }
    >
      {stock.panel}
      <ErrorLine>{inventory.error}</ErrorLine>
      <InventorySummary counts={counts} chosen={filters.status} onChoose={(status) => choose({ status })} />
      <InventoryFilterBar inventory={inventory} />
      <View inventory={inventory} stock={stock} />
      <RecentActivity activities={activities} />
      {Dialog && <Dialog items={items} stock={stock} onDone={addActivity} onClose={() => openDialog(null)} />}
    </Page>
  );
}

/**
 * The product and variant views both fall through to the last return, where StockList tells them
 * apart; so would a view without a branch of its own.
 */
function View({ inventory, stock }: { inventory: InventoryList; stock: Shop }) {
  const { view, items, listed } = inventory;
  if (view === "size") return <SizeChart items={items} variants={listed} />;
  if (view === "expiry") return <ExpiryReport variants={listed} stock={stock} />;
  if (view === "serials") return <SerialsView variants={listed} />;
  return <StockList inventory={inventory} />;
}
