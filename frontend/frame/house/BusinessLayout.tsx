import { lazy, Suspense, useCallback, useState } from "react";
import { AdminRecoveryPrompt, ChangePasswordDialog } from "../../access";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { DraftStore, SharedDrafts } from "../../core/posDrafts";
import { CashBookProvider } from "../../core/providers/cashBook";
import { EmployeesProvider } from "../../core/providers/employees";
import { ExpensesProvider } from "../../core/providers/expenses";
import { LedgerProvider } from "../../core/providers/ledger";
import { OrdersProvider } from "../../core/providers/orders";
import { StockMovesProvider } from "../../core/providers/stockMoves";
import { useBusinessType } from "../../core/settings";
import { OpenWorkProvider, PageAccess } from "../../kit";
import { MainLayout } from "./MainLayout";
import { mayOpen } from "./navigation";
import { hasScreen } from "./screens";

const PrinterProblemHost = lazy(async () => {
  const { PrinterProblemHost } = await import("../../printing/runtime/PrinterProblemHost");
  return { default: PrinterProblemHost };
});

const AgriRateScheduler = lazy(async () => {
  const { AgriRateScheduler } = await import("../../agri/rates/AgriRateScheduler");
  return { default: AgriRateScheduler };
});

/** All that somebody who is signed in sees, within the shop's data. Each provider may use those around it. */
export function BusinessLayout() {
  const [sharedDrafts] = useState(() => new DraftStore());
  const { canAccessPage } = useAuth();
  const isAgri = useBusinessType().id === "agri";
  const canOpen = useCallback((path: string) => mayOpen(canAccessPage, path) && hasScreen(path), [canAccessPage]);
  return (
    <AttributesProvider>
      <OrdersProvider>
        <ProductsProvider>
          <EmployeesProvider>
            <ExpensesProvider>
              <CashBookProvider>
                <StockMovesProvider>
                  <LedgerProvider>
                    <SharedDrafts value={sharedDrafts}>
                      <OpenWorkProvider>
                        <PageAccess value={canOpen}>
                          <MainLayout />
                        </PageAccess>
                      </OpenWorkProvider>
                    </SharedDrafts>
                    <AdminRecoveryPrompt />
                    <ChangePasswordDialog />
                    <Suspense>
                      <PrinterProblemHost />
                      {isAgri && <AgriRateScheduler />}
                    </Suspense>
                  </LedgerProvider>
                </StockMovesProvider>
              </CashBookProvider>
            </ExpensesProvider>
          </EmployeesProvider>
        </ProductsProvider>
      </OrdersProvider>
    </AttributesProvider>
  );
}
