/**
 * Properties that hold money, at any depth of any stored value: the store keeps them as whole paisa. Nothing else may
 * have one of these names: a text is refused there, and a share like 2.3456 loses its last decimals. A yes or no stays
 * as it is.
 */
export const MONEY_FIELDS = [
  "price",
  "cost",
  "discount",
  "tradeDiscount",
  "purchasePrice",
  "originalPrice",
  "unitPrice",
  "subtotal",
  "total",
  "tax",
  "balance",
  "amount",
  "debit",
  "credit",
  "refundTotal",
  "cashCorrection",
  "returnedSubtotal",
  "returnedDiscount",
  "returnedTax",
  "totalPurchases",
  "totalSupplied",
  "baseSalary",
  "overtimeRate",
  "grossSalary",
  "bonus",
  "overtimeAmount",
  "deductions",
  "advanceAdjusted",
  "netSalary",
  "paidAmount",
  "remainingSalary",
  "repaid",
  "openingBalance",
  "sellingPrice",
  "salePrice",
  "paid",
  "change",
  "tendered",
] as const;

export type MoneyField = (typeof MONEY_FIELDS)[number];

type Primitive = string | number | boolean | bigint | symbol | null | undefined;

/** The same type, with `never` where a money field could hold something else than a number. */
export type WithMoneyAsNumbers<Value> = unknown extends Value
  ? Value
  : Value extends Primitive
    ? Value
    : Value extends readonly (infer Item)[]
      ? readonly WithMoneyAsNumbers<Item>[]
      : {
          [Field in keyof Value]: Field extends MoneyField
            ? Exclude<Value[Field], undefined | null | object | boolean> extends number
              ? WithMoneyAsNumbers<Value[Field]>
              : never
            : WithMoneyAsNumbers<Value[Field]>;
        };
