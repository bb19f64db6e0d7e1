/*
 * Lays out the form for the shop's tax registration, while its state, checking and saving live in
 * `useFbrSettings`. Changes take one of two ways: plain details go straight into the form, and
 * those that identify the registration go through `changeBinding`, which also clears the token.
 * The chosen integration decides which further field is shown, in step with what
 * `missingFbrFields` asks for.
 */
import { ListChecks } from "lucide-react";
import { Button, Card, PasswordField, Segments, SelectField, Switch, TextField } from "../../kit";
import { SaveBar } from "../SaveBar";
import { useFbrSettings } from "./useFbrSettings";

/**
 * `as const` keeps the values as literal types, so a choice fits the `environment` setting without
 * a cast.
 */
const ENVIRONMENTS = [
  { value: "sandbox", text: "Sandbox" },
  { value: "production", text: "Production" },
] as const;

/** The shop's registration with the tax authority. Nothing is sent there: sales are only kept ready for it. */
export function FbrSettings() {
  // Integration, environment, NTN and POS number must use `changeBinding`; business name, address
  // and province don't affect the token. Correcting one digit of the NTN therefore empties a token
  // that was just typed, so the token is best entered after them.
  const { form, changeBinding, save, isSaving, isSaved, isChecking, checkFields } = useFbrSettings();
  // `enabled` governs the whole fieldset, so with it off only the switch and the save bar still
  // respond. `protocol` shows the POS number for "pos" and the province for "di"; switching hides
  // a field but keeps what was typed in it. `tokenConfigured` merely tells that a token is stored
  // and changes the placeholder; the token itself isn't shown.
  const { enabled, protocol, environment, sellerNTN, posRegistrationNumber, tokenConfigured } = form.values;
  return (
    <form
      noValidate
      className="grid gap-2.5"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // Saving doesn't wait for the field check: a registration with gaps can be stored, and
        // "Check fields" is a separate step.
        void save();
      }}
    >
      <Card title="FBR Integration">
        <div className="grid gap-3.5">
          <Switch
            label="Enable FBR invoicing"
            hint="Keep invoices in the local FBR queue"
            checked={enabled}
            onChange={(isOn) => form.change({ enabled: isOn })}
          />
          <p className="rounded-lg bg-warn-soft px-3 py-2 text-sm text-warn">
            Local preparation only. No invoices are sent to FBR yet. API mapping and customer sandbox verification are
            pending. Configure shared reporting on the shop server; counters must not submit separately.
          </p>
          <fieldset disabled={!enabled} className="grid items-start gap-3 md:grid-cols-2">
            <SelectField
              label="Integration"
              hint="Use the integration confirmed for this shop. Changing taxpayer, outlet, integration or environment requires its own token."
              value={protocol}
              onChange={(chosen) => changeBinding({ protocol: chosen })}
            >
              <option value="pos">Tier-1 Retail POS</option>
              <option value="di">Digital Invoicing</option>
            </SelectField>
            {protocol === "pos" && (
              <TextField
                label="POS Registration Number"
                placeholder="e.g. POS-123456"
                value={posRegistrationNumber}
                onChange={(typed) => changeBinding({ posRegistrationNumber: typed })}
              />
            )}
            <TextField
              label="Seller NTN"
              placeholder="7-digit National Tax Number"
              value={sellerNTN}
              onChange={(typed) => changeBinding({ sellerNTN: typed })}
            />
            <TextField
              label="Seller Business Name"
              placeholder="Registered business name"
              {...form.field("sellerBusinessName")}
            />
            <TextField
              label="Seller Address"
              placeholder="Registered business address"
              {...form.field("sellerAddress")}
            />
            {protocol === "di" && <TextField label="Seller Province" {...form.field("sellerProvince")} />}
            <PasswordField
              label="Bearer Token"
              secret="token"
              autoComplete="off"
              placeholder={
                tokenConfigured ? "Token saved securely; enter only to replace" : "Paste this shop's FBR bearer token"
              }
              {...form.field("token")}
            />
            <div>
              <p className="field-label">Environment</p>
              <Segments
                label="Environment"
                choices={ENVIRONMENTS}
                value={environment}
                onChange={(chosen) => changeBinding({ environment: chosen })}
              />
            </div>
            <div className="col-span-full flex flex-wrap items-center gap-3">
              <Button icon={ListChecks} busy={isChecking} onClick={checkFields}>
                {isChecking ? "Checking…" : "Check fields"}
              </Button>
              <p className="text-sm text-muted">
                Checks required fields only. A saved token does not mean FBR has accepted an invoice.
              </p>
            </div>
          </fieldset>
        </div>
      </Card>
      <SaveBar isSaved={isSaved} busy={isSaving} disabled={!form.isDirty && !isSaved} />
    </form>
  );
}
