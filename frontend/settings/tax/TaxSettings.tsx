/*
 * Draws the tax form and leaves its state, rights and saving to useTaxSettings. Each edit goes out
 * through change and comes back as tax, so the fields hold nothing themselves. The rate takes two
 * decimals in a shared shop, whose server counts in hundredths of a percent (17.5% is 1750), and
 * three otherwise.
 */
import { Button, Card, NumberField, PausedFields, Switch } from "../../kit";
import { SaveBar } from "../SaveBar";
import { useTaxSettings } from "./useTaxSettings";

/** Whether sales are taxed, and at what rate. */
export function TaxSettings() {
  const { tax, change, save, isShared, panel, isBlocked, isForAdministrator, reload, ...saving } = useTaxSettings();
  // Two separate reasons lock the fields and the save bar: the shop server's state blocks the
  // form, or the shop is shared and the user is no administrator.
  const isLocked = isBlocked || isForAdministrator;
  return (
    <form
      noValidate
      className="grid gap-2.5"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        void save();
      }}
    >
      {panel}
      <Card title="Tax Settings">
        {isForAdministrator && (
          <p className="mb-3 text-warn">Only the administrator on the server PC can change shop tax settings.</p>
        )}
        <PausedFields disabled={isLocked} className="grid max-w-60 gap-3.5">
          <Switch
            label="Charge tax on sales"
            hint="Apply tax automatically at checkout"
            checked={tax.isCharged}
            disabled={isLocked}
            onChange={(isCharged) => change({ isCharged })}
          />
          <NumberField
            label="Tax rate (%)"
            isPercent
            decimals={isShared ? 2 : 3}
            required={tax.isCharged}
            disabled={!tax.isCharged}
            value={tax.rate}
            onChange={(rate) => change({ rate })}
          />
        </PausedFields>
      </Card>
      <SaveBar isSaved={saving.isSaved} busy={saving.isSaving} disabled={isLocked}>
        {reload && (
          <Button variant="link" disabled={isBlocked} onClick={reload}>
            Reload saved settings
          </Button>
        )}
      </SaveBar>
    </form>
  );
}
