/*
 * Shows one register at a time under a row of tabs, all for the same period. The chosen id picks
 * the panel, and changing it unmounts the old one together with its state. Each change therefore
 * goes through a confirmation first, which asks if anything on the page is unsaved.
 */
import { useState } from "react";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { type TabEntry, Tabs, useDesignerDiscard, useGlobalDirty } from "../../kit";
import { AgriRates } from "../rates/AgriRates";
import { BatchTraceSearch } from "./BatchTraceSearch";
import { CompanyClaims } from "./CompanyClaims";
import { InspectorSamples } from "./InspectorSamples";
import { PesticideRegister } from "./PesticideRegister";
import { SalesAnalysis } from "./SalesAnalysis";
import { StockRegister } from "./StockRegister";

/**
 * The ids stay literal types here, so RegisterId is exactly this list, and a tab without an entry
 * in PANELS doesn't compile where the panel is looked up.
 */
const REGISTERS = [
  { id: "pesticide", label: "Pesticide sales register" },
  { id: "stock", label: "Stock register" },
  { id: "trace", label: "Batch trace" },
  { id: "claims", label: "Company claims" },
  { id: "samples", label: "Inspector samples" },
  { id: "rates", label: "Rates" },
  { id: "analysis", label: "Sales analysis" },
] as const satisfies TabEntry<string>[];

type RegisterId = (typeof REGISTERS)[number]["id"];

const PANELS = {
  pesticide: PesticideRegister,
  stock: StockRegister,
  trace: BatchTraceSearch,
  claims: CompanyClaims,
  samples: InspectorSamples,
  rates: AgriRates,
  analysis: SalesAnalysis,
};

/** What an agriculture inspector or a supplier company asks a farm shop for. */
export function AgriRegisters({ period }: { period: ReportPeriod }) {
  const [chosen, choose] = useState<RegisterId>("pesticide");
  const { confirmChange, discardDialog } = useDesignerDiscard(useGlobalDirty().isDirty);
  // The capital letter matters: JSX takes a lower-case name for an HTML element.
  const Register = PANELS[chosen];
  return (
    <>
      <Tabs<RegisterId>
        fill
        label="Agri Registers"
        tabs={REGISTERS}
        value={chosen}
        onChange={(next) => confirmChange(() => choose(next))}
      >
        <Register period={period} />
      </Tabs>
      {discardDialog}
    </>
  );
}
