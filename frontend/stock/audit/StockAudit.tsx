/*
 * Lets in only those who may open the page, then shows the opened audit or, if there is none, the
 * list. The audits are loaded in Audits, so that hook doesn't run for anybody who is turned away.
 */
import { Lock } from "lucide-react";
import { useAuth } from "../../core/auth";
import { EmptyState } from "../../kit";
import { PAGE } from "./auditTexts";
import { AuditSessionView } from "./counting/AuditSessionView";
import { AuditListView } from "./list/AuditListView";
import { useStockAudits } from "./useStockAudits";
import "./audit.css";

/** Counts the shop's stock: the list of audits, or the one that is being counted. */
export function StockAudit() {
  const { canAccessPage } = useAuth();
  if (!canAccessPage(PAGE)) return <EmptyState icon={Lock} title={`You don't have permission to access ${PAGE}.`} />;
  return <Audits />;
}

function Audits() {
  const audits = useStockAudits();
  const { opened } = audits;
  // The key gives each audit a fresh view, so nothing typed for one shows up in another.
  if (opened) return <AuditSessionView key={opened.id} audit={opened} audits={audits} />;
  return <AuditListView audits={audits} />;
}
