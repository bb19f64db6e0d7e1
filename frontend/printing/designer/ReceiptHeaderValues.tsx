/*
 * Lists the shop details that the receipt's options turn on, and points to the settings where
 * missing ones are entered. The options decide only which rows appear; the values come from the
 * shop's stored information. The NTN is handled apart from the others because it has its own
 * source and its own settings tab.
 */
import type { ReactNode } from "react";
import { Link } from "react-router";
import type { ReceiptOptions } from "../../../shared/records/receipt";
import { getSellerTaxNumber } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { useStored } from "../../core/store/useStored";
import { DesignerSection } from "../../kit";

/** The shop's details that the receipt shows, and which of them are missing. */
export function ReceiptHeaderValues({ options }: { options: ReceiptOptions }) {
  const shop = useBizInfo();
  const taxNumber = useStored(getSellerTaxNumber);
  // Details that are turned off are dropped here, so a missing one that the receipt does not show
  // raises no notice. For the logo a word stands in place of its data, while an empty logo stays
  // empty and counts as missing.
  const details = [
    { label: "Shop name", isShown: options.showShopName, value: shop.name },
    { label: "Phone number", isShown: options.showPhone, value: shop.phone },
    { label: "Address", isShown: options.showAddress, value: shop.address },
    { label: "Logo", isShown: options.showLogo, value: shop.logo && "Saved" },
  ].filter(({ isShown }) => isShown);
  // A value of spaces alone counts as missing too.
  const isMissing = (value: string) => !value.trim();

  return (
    <DesignerSection title="Receipt shop details">
      <ul className="grid gap-0.5">
        {details.map(({ label, value }) => (
          <Detail key={label} label={label} value={value} />
        ))}
        {options.showNTN && <Detail label="NTN" value={taxNumber} />}
      </ul>
      {details.some(({ value }) => isMissing(value)) && (
        <p className="text-muted">
          Add missing shop details in <SettingsLink tab="business">Business Information</SettingsLink>.
        </p>
      )}
      {options.showNTN && isMissing(taxNumber) && (
        <p className="text-muted">
          Add your NTN in <SettingsLink tab="fbr">FBR settings</SettingsLink>.
        </p>
      )}
    </DesignerSection>
  );
}

/**
 * Applies the same trim test as isMissing. The two must agree, or a row could say "Not saved" with
 * no notice below it.
 */
function Detail({ label, value }: { label: string; value: string }) {
  return (
    <li className="wrap-anywhere">
      <span className="text-muted">{`${label}: `}</span>
      {value.trim() ? value : <span className="font-semibold text-warn">Not saved</span>}
    </li>
  );
}

/** The settings open beside the designer, whose design stays as it is. */
function SettingsLink({ tab, children }: { tab: string; children: ReactNode }) {
  // The tab is part of the address, while openWorkTab travels as router state outside it.
  return (
    <Link
      to={`/settings?tab=${tab}`}
      state={{ openWorkTab: true }}
      className="font-semibold text-accent hover:underline"
    >
      {children}
    </Link>
  );
}
