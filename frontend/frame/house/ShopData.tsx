/*
 * Nests the shop's data providers around the signed-in screens. The order matters: a provider can
 * read the context of those outside it, but not of those within.
 */
import type { ReactNode } from "react";
import { KissanProvider } from "../../agri";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { CashBookProvider } from "../../core/providers/cashBook";
import { EmployeesProvider } from "../../core/providers/employees";
import { ExpensesProvider } from "../../core/providers/expenses";
import { LedgerProvider } from "../../core/providers/ledger";
import { OrdersProvider } from "../../core/providers/orders";
import { StockMovesProvider } from "../../core/providers/stockMoves";

/** The data that every signed-in screen finds around it. Each provider may use those around it. */
export function ShopData({ children }: { children: ReactNode }) {
  // ProductsProvider, for one, can use the orders, while OrdersProvider can't use the products.
  // Before moving a provider, check which contexts it reads. The children come in as a ready
  // element, so a provider's own state change renders only those that read its context.
  return (
    <AttributesProvider>
      <OrdersProvider>
        <ProductsProvider>
          <EmployeesProvider>
            <ExpensesProvider>
              <CashBookProvider>
                <StockMovesProvider>
                  <LedgerProvider>
                    <KissanProvider>{children}</KissanProvider>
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
