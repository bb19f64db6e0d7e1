/*
 * Puts together the screen on which sold, returned and cancelled bills are searched and opened.
 * The order named in the address goes to useOrdersHistory, which supplies the tab, search text,
 * date range and lists that the parts below display and change. Typing and scanning both end in
 * history.setSearch, and the lists then follow from the hook. Pressing a row stores its record in
 * local state, which opens the matching details dialog; closing it sets that state back to
 * undefined.
 */
import { ReceiptText, RotateCcw, Search, X } from "lucide-react";
import { useRef, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { NOTHING_GIVEN_BACK } from "../../../shared/returns/returnsOfBills";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import {
  DateRangeFilter,
  ErrorLine,
  FilterBar,
  IconButton,
  Page,
  POPUP_SURFACES,
  TextField,
  useScannedCodes,
} from "../../kit";
import { SearchAllDates } from "../history/SearchAllDates";
import { useCurrentBill } from "../history/useBills";
import { PosShortcutHint } from "../workspace/PosShortcutBadge";
import { BulkOrderReturns } from "./cancelling/BulkOrderReturns";
import { CancelledOrdersList } from "./cancelling/CancelledOrdersList";
import { OrderDetailModal } from "./details/OrderDetailModal";
import { ReturnDetailModal } from "./details/ReturnDetailModal";
import { OrderRow } from "./OrderRow";
import { handleOrdersKeyboard } from "./ordersKeyboard";
import { RecordPages } from "./RecordPages";
import { RecordTabs } from "./RecordTabs";
import { ReturnRow } from "./ReturnRow";
import { OrdersSalesReview } from "./salesReview/OrdersSalesReview";
import { useOrdersHistory } from "./useOrdersHistory";
import "./orders.css";

/** Looks up any bill of the shop. The address may name one to begin with. */
export function OrdersHistory() {
  // Without an order in the address this is an empty string. It also serves as the key below, so a
  // changed order mounts Orders anew and drops its local state, such as an open dialog.
  const asked = useSearchParams()[0].get("order") ?? "";
  // Another bill may be asked for while the screen is open on a tab.
  return <Orders key={asked} asked={asked} />;
}

function Orders({ asked }: { asked: string }) {
  // The whole object is kept besides the fields taken from it, because RecordPages gets search,
  // isSearching, loading and error by spreading it.
  const history = useOrdersHistory(asked);
  const { tab, setTab, completed, returned, cancelled, givenBack, search } = history;
  const [sale, openSale] = useState<TimedSale>();
  const [record, openRecord] = useState<TimedReturn>();
  // The scanner, the keyboard handler and the search over all dates share this ref to bring the
  // focus back to the field.
  const searchField = useRef<HTMLInputElement>(null);
  const navigate = useNavigate();
  // The dialog and the scanner's condition both go by this value rather than by the sale kept from
  // the pressed row.
  const shownSale = useCurrentBill(sale);
  // With no search text this is the empty string, which renders nothing, so the offer to search
  // all dates comes only with a search.
  const otherwise = search && <SearchAllDates range={history.range} onSearch={() => searchField.current?.focus()} />;

  // On the row of the last bill, the Enter of the next receipt's code would open that one again.
  useScannedCodes(
    (code) => {
      // A scan is ignored while the focus is inside a popup. The last argument of the hook covers
      // the two details dialogs, being true only when neither is open.
      if (document.activeElement?.closest(POPUP_SURFACES)) return;
      // The code replaces the whole search text, so a second scan isn't appended to the first.
      history.setSearch(code);
      searchField.current?.focus();
    },
    undefined,
    !shownSale && !record,
  );

  // BulkOrderReturns is rendered on each tab because it holds the tab buttons; showOrders alone
  // hides its rows. A bill without an entry in givenBack gets NOTHING_GIVEN_BACK, so OrderRow has
  // a value to work with in either case. On the returns tab loading={false} must come after the
  // spread to win over history.loading; otherwise an empty list could say "Loading older sales…"
  // there. An unfinished search still shows, since isSearching isn't overridden.
  return (
    <>
      <OrdersSalesReview />
      <Page
        title="Order History"
        subtitle={
          <>
            {"View completed sales and returns "}
            <PosShortcutHint action="ordersSearch" label="Search" />
          </>
        }
        back={{ label: "Back to POS", onClick: () => navigate("/pos") }}
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the search and the rows in it */}
        <div className="list-room" onKeyDown={(event) => handleOrdersKeyboard(event, searchField.current)}>
          <FilterBar>
            <div className="min-w-72 flex-1">
              <TextField
                ref={searchField}
                hideLabel
                label="Search orders"
                placeholder="Search by invoice ID, product name or barcode..."
                icon={Search}
                autoFocus
                value={search}
                onChange={history.setSearch}
                onFocus={(event) => event.currentTarget.select()}
                end={search && <ClearButton onClear={() => history.setSearch("")} />}
              />
            </div>
            <DateRangeFilter {...history.range} />
          </FilterBar>
          <ErrorLine>{history.error}</ErrorLine>
          <BulkOrderReturns
            orders={completed.pageItems}
            showOrders={tab === "completed"}
            onShowOrders={() => setTab("completed")}
            tabs={
              <RecordTabs
                tab={tab}
                counts={{
                  completed: completed.total,
                  returns: returned.total,
                  cancelled: cancelled.length,
                }}
                onChange={setTab}
              />
            }
            renderRow={(order) => (
              <OrderRow
                order={order}
                givenBack={givenBack.get(String(order.id)) ?? NOTHING_GIVEN_BACK}
                onOpen={() => openSale(order)}
              />
            )}
          />
          {tab === "completed" && (
            <RecordPages
              {...history}
              list={completed}
              otherwise={otherwise}
              icon={ReceiptText}
              label="orders"
              none="No orders yet"
              firstStep="Bills come here as they are sold. Choose All Time for those of other days."
            />
          )}
          {tab === "returns" && (
            <>
              {returned.total > 0 && (
                <div className="card list-frame">
                  {returned.pageItems.map((each) => (
                    <div key={each.id} className="order-line">
                      <ReturnRow record={each} onOpen={() => openRecord(each)} />
                    </div>
                  ))}
                </div>
              )}
              <RecordPages
                {...history}
                loading={false}
                list={returned}
                otherwise={otherwise}
                icon={RotateCcw}
                label="returns"
                none="No returns yet"
                firstStep="To take goods back, open their bill under Completed Orders."
              />
            </>
          )}
          {tab === "cancelled" && <CancelledOrdersList records={cancelled} otherwise={otherwise} onOpen={openRecord} />}
        </div>
        {shownSale && <OrderDetailModal order={shownSale} onClose={() => openSale(undefined)} />}
        {record && <ReturnDetailModal record={record} onClose={() => openRecord(undefined)} />}
      </Page>
    </>
  );
}

/**
 * Stands at the end of the search field only while there is text to clear.
 */
function ClearButton({ onClear }: { onClear(): void }) {
  return <IconButton icon={X} label="Clear search" onClick={onClear} />;
}
