import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { type CatalogueItem, useLinkedItem } from "../../catalogue";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { showFailure } from "../../core/showFailure";
import { Spinner, UnsavedChangesDialog, useFeatureGuard, useGlobalDirty, useWorkTabActive } from "../../kit";
import { usePurchaseWork } from "../usePurchaseWork";
import { PurchaseForm } from "./PurchaseForm";
import { proposedNumber } from "./proposedNumber";
import { newEntry, type PurchaseEntry } from "./purchaseEntry";

const PURCHASES = "/purchases";

/** Where closing the form leads: the inventory sends people here and takes them back. */
function wayBack(state: { returnTo?: unknown } | null): string | undefined {
  const { returnTo } = state ?? {};
  if (typeof returnTo !== "string") return undefined;
  return returnTo === "/inventory" || returnTo.startsWith("/inventory?") ? returnTo : PURCHASES;
}

/** Enters a new purchase. The address may name the first item, as `productId`. */
export function NewPurchase() {
  const { state } = useLocation();
  const navigate = useNavigate();
  const isShown = useWorkTabActive();
  const [returnTo, setReturnTo] = useState(() => wayBack(state) ?? PURCHASES);
  const [entry, setEntry] = useState<PurchaseEntry>();
  /** An item that a link has asked for while another purchase was half entered. */
  const [asked, ask] = useState<CatalogueItem>();
  const { isDirty } = useGlobalDirty();
  const may = useFeatureGuard("Purchases");
  const turn = useRef(0);

  // Whoever comes back to the tab brings no way back: the last one holds.
  const given = wayBack(state);
  if (given && given !== returnTo) setReturnTo(given);

  const open = async (item?: CatalogueItem) => {
    turn.current += 1;
    const own = turn.current;
    let invoice = "";
    try {
      invoice = await proposedNumber();
    } catch (failure) {
      showFailure(failure, "A purchase number could not be generated.");
      if (item) return;
    }
    if (own === turn.current) setEntry(newEntry(currentBusinessDay(), invoice, item));
  };
  const close = () => {
    setEntry(undefined);
    navigate(returnTo);
  };
  const work = usePurchaseWork();

  // A tab that stays open after its purchase was saved begins a new one when somebody comes back to it.
  const isOver = isShown && !entry;
  const begin = useEffectEvent(() => void open());
  useEffect(() => {
    if (isOver) begin();
  }, [isOver]);

  useLinkedItem((item) => {
    if (!may("create")) return;
    if (isDirty) ask(item);
    else void open(item);
  });

  return (
    <>
      {entry ? (
        <PurchaseForm
          key={entry.id}
          opened={entry}
          isNew
          work={work}
          backLabel={returnTo === PURCHASES ? "Back to purchases" : "Back to inventory"}
          onClose={close}
        />
      ) : (
        <Spinner label="Opening…" />
      )}
      <UnsavedChangesDialog
        open={asked !== undefined}
        description={`A purchase is half entered here. Discard it and begin one with ${asked?.name}?`}
        onDiscard={() => {
          ask(undefined);
          void open(asked);
        }}
        onCancel={() => ask(undefined)}
      />
    </>
  );
}
