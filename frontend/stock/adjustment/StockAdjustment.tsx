/*
 * Takes one stock adjustment from the form to its result. The typed texts, the chosen item and the
 * adjustment's id live here, and the id ties it to what the shop reports: `pending` and `ended`
 * concern this screen only if they carry the same id. As soon as a new stock is known, from its
 * own save or from a recovery, the result replaces the form. `startAgain` leads back to the form
 * under a new id.
 */
import { ArrowLeft, CircleCheck } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useNavigate } from "react-router";
import { changeStock } from "../../../shared/events/stockChange";
import { type CatalogueItem, itemTitle, useLinkedItem } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { Button, Card, Page, useAction, useFeatureGuard } from "../../kit";
import { stockText } from "../rules/stockText";
import { useScannedItem } from "../scans/useScannedItem";
import { AddedStockLabels } from "./AddedStockLabels";
import { AdjustmentForm } from "./AdjustmentForm";
import { adjustmentOf, isComplete, NOTHING_TYPED, typedQuantity } from "./typedAdjustment";
import { useLiveItems } from "./useLiveItems";

/** Adds stock of one item, or takes some out, with the reason why. */
export function StockAdjustment() {
  const items = useLiveItems();
  const navigate = useNavigate();
  const may = useFeatureGuard("Inventory");
  const { perform, panel, blocked, pending, ended } = useShop("stock");
  const userName = useAuth().user?.name || "Unknown";
  const { busy, run } = useAction("The stock change could not be saved.", showToast.error);
  // Stays the same when a save fails, so that trying again sends the same id. Only `startAgain`
  // replaces it.
  const [id, setId] = useState(() => crypto.randomUUID());
  const [typed, setTyped] = useState(NOTHING_TYPED);
  const [itemId, setItemId] = useState<number>();
  /** The stock after the adjustment that was just saved. */
  const [savedStock, setSavedStock] = useState<number>();
  const [hasLabels, setLabels] = useState(true);
  const [labelCount, setLabelCount] = useState("1");
  // Looked up at each drawing, so the stock shown is the current one.
  const item = items.find((each) => each.id === itemId);

  // Keeps the kind, so that several removals can follow one another, and empties the other typed
  // fields. A weight from a scale becomes the quantity: 0.25 turns into "0.25", and none into an
  // empty text.
  const startAgain = (next: Next) => {
    setItemId(next.itemId);
    setTyped({ ...NOTHING_TYPED, kind: typed.kind, quantity: String(next.weighed ?? "") });
    setSavedStock(undefined);
    setId(crypto.randomUUID());
  };
  // This adjustment may have been recovered or given up on another screen.
  const isEnded = ended?.requestId === id;
  // Ended without an answer means given up. The state is set while rendering, and the new id makes
  // `isEnded` false in the next pass, so this doesn't repeat.
  if (isEnded && !ended.answer) startAgain({});
  const [recovered] = (isEnded && ended.answer?.changes) || [];
  // `??` lets a saved stock of 0 count as a result. A recovered stock comes in thousandths: 13 000
  // stands for 13.
  const newStock = savedStock ?? (recovered && recovered.afterMilli / 1000);
  // A linked item may join the form only while this adjustment is neither saved nor pending.
  // Otherwise it begins a new one, so that it can't change the item of the old.
  const isOpen = newStock === undefined && pending?.requestId !== id;
  useLinkedItem((linked) => (isOpen ? setItemId(linked.id) : startAgain({ itemId: linked.id })));

  const save = () => {
    if (!may("edit") || blocked || !isComplete(typed, item)) return;
    // If `perform` fails, `savedStock` is never set and the form stays with all that was typed.
    void run(async () => {
      const adjustments = [adjustmentOf(typed, item)];
      const [after = item.stock] = await perform(changeStock, { id, adjustments, user: userName });
      setSavedStock(after);
      showToast.success(`Stock ${typed.kind === "add" ? "added" : "removed"} for ${item.name}`);
    });
  };
  const toInventory = () => navigate("/inventory");

  return (
    <Page
      title="Stock Adjustment"
      subtitle="Add or remove stock with full details"
      actions={
        <Button icon={ArrowLeft} onClick={toInventory}>
          Back to Inventory
        </Button>
      }
    >
      {panel}
      {newStock === undefined ? (
        <AdjustmentForm
          typed={typed}
          onType={(changes) => setTyped({ ...typed, ...changes })}
          item={item}
          onChoose={setItemId}
          hasLabels={hasLabels}
          onLabels={setLabels}
          disabled={blocked}
          busy={busy}
          onSave={save}
          onCancel={toInventory}
        />
      ) : (
        <Applied
          item={item}
          change={`${typed.kind === "add" ? "+" : "-"}${typedQuantity(typed)}`}
          newStock={newStock}
          onAgain={startAgain}
          onLeave={toInventory}
        >
          {typed.kind === "add" && hasLabels && item && (
            <AddedStockLabels
              item={item}
              added={typed.quantity}
              count={labelCount}
              onCount={setLabelCount}
              onSkip={toInventory}
            />
          )}
        </Applied>
      )}
    </Page>
  );
}

/** What the next adjustment begins with. */
interface Next {
  itemId?: number;
  /** What a scale has written into the scanned code. */
  weighed?: number;
}

interface AppliedProps {
  item: CatalogueItem | undefined;
  /**
   * Has its sign already, such as "+5" or "-5".
   */
  change: string;
  newStock: number;
  onAgain(next: Next): void;
  onLeave(): void;
  /** What can be done for the goods that came in. */
  children: ReactNode;
}

function Applied({ item, change, newStock, onAgain, onLeave, children }: AppliedProps) {
  // The next scan begins the next adjustment: its Enter must not begin one of the same item.
  useScannedItem(useLiveItems(), {
    onItem: (scanned, weighed) => onAgain({ itemId: scanned.id, weighed }),
    // Where several batches fit, none is taken over: the next form opens without an item.
    onBatches: () => onAgain({}),
  });
  // With labels on offer, the offer's own Skip button leads back to the inventory. The button here
  // is then left out, and "Do Another Adjustment" steps back to the secondary look.
  return (
    <Card className="mx-auto w-full max-w-2xl">
      <div className="flex flex-col items-center gap-1 pt-5 pb-4 text-center">
        <CircleCheck size={40} className="mb-2 text-good" aria-hidden />
        <h2 className="text-lg font-strong">Adjustment Applied!</h2>
        <p className="max-w-full truncate text-muted">{item && itemTitle(item)}</p>
        <p>{`${item ? stockText(change, item) : change} · New stock: ${newStock}`}</p>
      </div>
      {children}
      <div className="flex justify-center gap-2 py-4">
        {!children && <Button onClick={onLeave}>Back to Inventory</Button>}
        <Button variant={children ? "secondary" : "main"} autoFocus onClick={() => onAgain({ itemId: item?.id })}>
          Do Another Adjustment
        </Button>
      </div>
    </Card>
  );
}
