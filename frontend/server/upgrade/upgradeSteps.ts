import type { UpgradeStage, UpgradeView } from "../../../shared/bridge/upgradeOperations";
import { grouped } from "../../../shared/money/grouped";

export const UPGRADE_STEPS = [
  "Safety backup",
  "Server setup",
  "Review and transfer",
  "Confirm switch",
  "Connect this PC",
] as const;

/** What the shop waits for, while it can't sell. Outside these stages no upgrade is under way. */
export const WAITS_FOR: Partial<Record<UpgradeStage, string>> = {
  preparing: "Preparing safety backup",
  setup: "Server setup and transfer review",
  transferring: "Checking interrupted transfer",
  verified: "Ready to confirm the switch",
  committing: "Resuming confirmed switch",
  pairing: "Connecting this main PC",
};

/** The place of the current step. Somebody who `wentBack` from the review sees the set-up again. */
export function stepOf({ stage, preview }: UpgradeView, wentBack: boolean): number {
  switch (stage) {
    case "pairing":
      return 4;
    case "verified":
    case "committing":
      return 3;
    case "transferring":
      return 2;
    case "setup":
      return preview && !wentBack ? 2 : 1;
    default:
      return 0;
  }
}

/** A whole number of any size as a number with decimals: 1234567 with two of them is "12,345.67". */
export function formatUnits(units: number | string, places: number): string {
  const value = BigInt(units);
  const scale = 10n ** BigInt(places);
  const size = value < 0n ? -value : value;
  const fraction = String(size % scale).padStart(places, "0");
  return `${value < 0n ? "-" : ""}${grouped(size / scale)}.${fraction}`;
}

type Sums = NonNullable<UpgradeView["verification"]>["sums"];

const SUMS: Record<keyof Sums, string> = {
  stockMilli: "Stock quantity",
  godownMilli: "Of which in the godown",
  salesPaisa: "Sales total",
  customersPaisa: "Customer balance",
  suppliersPaisa: "Supplier balance",
};

/** What was counted on both sides of the move, as lines to read. */
export function sumLines(sums: Sums, currency = ""): [label: string, value: string][] {
  return (Object.keys(sums) as (keyof Sums)[]).map((name) => [
    SUMS[name] ?? name,
    name.endsWith("Milli") ? formatUnits(sums[name], 3) : `${currency || "PKR"} ${formatUnits(sums[name], 2)}`,
  ]);
}

/** "canHoldOrder" is "Hold Order". */
export const rightLabel = (name: string): string => name.replace(/^can/, "").replace(/[A-Z]/g, " $&").trim();
