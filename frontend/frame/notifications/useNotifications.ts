/*
 * Collects what the areas of the shop report, builds one alert list from it and remembers which
 * alerts were read. useShopAlerts gives a memoised list, and useNotifications recognises new
 * alerts by the identity of that list, then carries the read marks over by id. The marks are held
 * in component state and are not written to storage here.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { agriReturnWindow, KISSAN_LATE_DAYS, useKissanReceivable, useWaitingRates } from "../../agri";
import { backupAlerts } from "../../backup";
import { articleTitle, orderedArticles, useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { agriLicences, agriReturnDays, readList } from "../../core/settings";
import { useLostRecords } from "../../core/shopServer/useLostRecords";
import { useStored } from "../../core/store/useStored";
import { buildNotifications, lostCountsAlert, lostRecordsAlert, type Notification } from "./buildNotifications";
import { licenceAlerts } from "./licenceAlerts";

/** The shop's alerts, and which of them were read since the sign-in. */
export function useNotifications() {
  const alerts = useShopAlerts();
  const [{ builtFrom, list }, setState] = useState({ builtFrom: alerts, list: alerts });
  // Setting state while rendering makes React render again at once, before the old list is shown.
  // It ends after one round because builtFrom then equals alerts, which needs useShopAlerts to
  // return the same array as long as nothing changed.
  if (builtFrom !== alerts) setState({ builtFrom: alerts, list: withReadMarks(alerts, list) });

  // builtFrom stays at the current alerts, so a read or cleared list is not overwritten until a
  // new one arrives. Clearing also drops the marks, as they live in the list itself.
  const change = (next: Notification[]) => setState({ builtFrom: alerts, list: next });
  const read = (isMeant: (notification: Notification) => boolean) =>
    change(list.map((each) => (isMeant(each) ? { ...each, read: true } : each)));
  return {
    list,
    unread: list.filter((notification) => !notification.read).length,
    markRead: (id: string) => read((notification) => notification.id === id),
    readAll: () => read(() => true),
    /** Until the alerts are next worked out. */
    clearAll: () => change([]),
  };
}

/**
 * Both readers stand outside the hook so that useStored gets the same function at each render.
 */
const readLostCounts = () => readList("mc_lost_counts");
const agriDates = () => ({ licences: agriLicences(), returnDays: agriReturnDays() });

/** Where every area's alerts come together. A new list whenever something in it may have changed. */
function useShopAlerts(): Notification[] {
  // After a sale the counter comes first.
  const products = useDeferredValue(useProducts().products);
  const settings = useStored(agriDates);
  const { lateCount, lateTotal } = useKissanReceivable();
  const ratesSince = useWaitingRates();
  const backups = useStored(backupAlerts);
  const { canAccessPage } = useAuth();
  const seesBackups = canAccessPage("Backup");
  const lost = useLostRecords("shop");
  const seesLost = canAccessPage("Orders");
  const lostCounts = useStored(readLostCounts);
  const seesCounts = canAccessPage("Stock Audit");
  // The array must keep its identity between changes, since a new one counts as new alerts in
  // useNotifications. Each value used inside that can change belongs in the dependencies.
  return useMemo(() => {
    // One day serves the return window, the articles, the licences and the backups, so they agree
    // with each other.
    const today = localDay(Date.now());
    const returnWindow = agriReturnWindow(products, settings.returnDays, today);
    const kissanLate = { count: lateCount, amount: lateTotal, days: KISSAN_LATE_DAYS };
    const articles = orderedArticles(products, today).map((article) => ({
      id: article.items[0].id,
      name: articleTitle(article),
      stock: article.stock,
      lowStockLimit: article.lowStockLimit,
    }));
    const licences = licenceAlerts(settings.licences, today);
    const alerts = buildNotifications(articles, licences, returnWindow, kissanLate, ratesSince);
    // Lost records, lost counts and backups need access to their page; the other alerts are added
    // without such a check. The order here is the order of the list.
    return [
      ...(seesLost ? lostRecordsAlert(lost) : []),
      ...(seesCounts ? lostCountsAlert(lostCounts) : []),
      ...(seesBackups ? backups(today) : []),
      ...alerts,
    ];
  }, [
    products,
    settings,
    lateCount,
    lateTotal,
    ratesSince,
    backups,
    seesBackups,
    lost,
    seesLost,
    lostCounts,
    seesCounts,
  ]);
}

/** An alert that was there before stays read. */
export function withReadMarks(alerts: readonly Notification[], before: readonly Notification[]): Notification[] {
  // The marks come from the previous list alone: an alert that was missing from it, even for one
  // rebuild, comes back unread.
  const read = new Set(before.filter((notification) => notification.read).map(({ id }) => id));
  return alerts.map((alert) => (read.has(alert.id) ? { ...alert, read: true } : alert));
}
