/*
 * Builds what a farm-supply cart line shows beneath its name: a kind badge, a run of facts parted
 * by dots, badges for price and credit, and the button that turns acres into a quantity.
 * Everything is derived from the line on each render, and no state is kept here. The quantity
 * setter passes untouched to the dose button, which appears when the line has a dose and a setter
 * is given.
 */
import { Fragment, type ReactNode } from "react";
import { agriKindLabel } from "../../../shared/catalogue/businessTypes";
import { saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { aboveNotifiedPrice } from "../../agri";
import { tightRupees } from "../../core/text/rupees";
import { Badge } from "../../kit";
import { AgriDoseButton } from "./AgriDoseButton";

/** The colour band on a pesticide's label, from the most poisonous to the least. */
const TOXICITY_DOT: Readonly<Record<string, string>> = {
  Red: "#dc2626",
  Yellow: "#eab308",
  Blue: "#2563eb",
  Green: "#16a34a",
};

interface Props {
  item: CartLine;
  /** What tells it from the other packs of its product. */
  variant: string;
  /**
   * Without it the dose button is left out, while the dose itself stays in the text.
   */
  onSetQty?(quantity: number): number;
}

/** What a farm-supply line shows under its name. */
export function AgriCartDetails({ item, variant, onSetQty }: Props) {
  const { agri, brand, formula, batch, expiry } = item;
  // The order here is the order on screen. A missing value leaves something falsy, which the
  // filter below drops before the dots are placed, so a line with a batch and a dose but nothing
  // between them gets a single dot.
  const parts: [name: string, shown: ReactNode][] = [
    ["brand", brand && <strong className="font-strong">{brand}</strong>],
    ["formula", formula],
    ["pack", variant && `Pack ${variant}${item.loose ? ` (per ${saleUnit(item)})` : ""}`],
    ["batch", batch && `Batch ${batch}`],
    ["expiry", expiry && <strong className="font-strong text-warn">{`Exp ${expiry}`}</strong>],
    ["dose", agri?.dose && `Dose ${agri.dose}/acre`],
    ["toxicity", agri?.toxicity && Object.hasOwn(TOXICITY_DOT, agri.toxicity) && <Toxicity band={agri.toxicity} />],
  ];
  // The check takes a list of lines, so this one goes in alone and a non-empty answer marks it.
  const isAboveNotified = aboveNotifiedPrice([item]).length > 0;
  return (
    <>
      {agri?.kind && <Badge tone="accent">{agriKindLabel(agri.kind)}</Badge>}
      <span className="inline">
        {parts
          .filter(([, shown]) => shown)
          .map(([name, shown], place) => (
            <Fragment key={name}>
              {place > 0 && " · "}
              {shown}
            </Fragment>
          ))}
      </span>
      {isAboveNotified && <Badge tone="bad">{`Above notified ${tightRupees(agri?.notifiedPrice ?? 0)}`}</Badge>}
      {item.udhaar && (
        <span title={`Cash rate ${tightRupees(item.cashPrice ?? 0)}`}>
          <Badge tone="warn">Credit rate</Badge>
        </span>
      )}
      {agri?.dose && onSetQty && <AgriDoseButton item={item} onSetQty={onSetQty} />}
    </>
  );
}

/**
 * The band has to be a key of TOXICITY_DOT. The caller makes sure with hasOwn, which an inherited
 * name such as constructor doesn't pass.
 */
function Toxicity({ band }: { band: string }) {
  return (
    <span title={`${band} toxicity band`} className="whitespace-nowrap">
      <span
        className="mr-1 inline-block size-2 rounded-full border border-border"
        style={{ background: TOXICITY_DOT[band] }}
      />
      {band}
    </span>
  );
}
