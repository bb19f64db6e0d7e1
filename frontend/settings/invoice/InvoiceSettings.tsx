/*
 * Lets the shop choose its default receipt design, paper and invoice numbering beside a live
 * sample receipt. One call of `useInvoiceSettings` holds the draft, and both halves get it as a
 * property: the choices change it and the preview draws from it before anything is saved. From the
 * preview the draft can be carried on to the receipt designer. Submitting first looks for a wrong
 * field and saves if there is none.
 */
import { Palette } from "lucide-react";
import { useMemo } from "react";
import { useNavigate } from "react-router";
import { nextInvoice } from "../../../shared/sale/invoiceNumber";
import { getBusinessTypeId } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { Card, goToWrongField, NumberField, SelectField, TextField, useCanOpen } from "../../kit";
import {
  RECEIPT_TEMPLATES,
  ReceiptFrame,
  ReceiptPaperButtons,
  receiptBusiness,
  receiptPixelWidth,
  sampleReceiptHtml,
} from "../../printing";
import { FittedPreview } from "../FittedPreview";
import { PrintChoiceStatus } from "../PrintChoiceStatus";
import { RedesignButton } from "../RedesignButton";
import { SaveBar } from "../SaveBar";
import { useInvoiceSettings } from "./useInvoiceSettings";

/**
 * Serves both as the route to go to and as the key for asking whether this user may open it.
 */
const DESIGNER = "/receipt-designer";
/**
 * Used for the sample and for its subtitle, so the two agree.
 */
const SAMPLE_ITEMS = 5;

type Settings = ReturnType<typeof useInvoiceSettings>;

/** How the shop's receipts look and how its invoices are numbered, with a receipt that shows it. */
export function InvoiceSettings() {
  // Called once for the whole form. If each half called the hook, they would hold separate drafts
  // and the preview wouldn't follow the choices.
  const settings = useInvoiceSettings();
  return (
    <form
      noValidate
      className="grid gap-2.5"
      onSubmit={(event) => {
        event.preventDefault();
        // A truthy answer means that a wrong field was found and the user was led to it, so
        // nothing is saved until it is put right.
        if (!goToWrongField(event.currentTarget)) void settings.save();
      }}
    >
      <div className="grid items-start gap-2.5 lg:grid-cols-[minmax(17rem,2fr)_minmax(0,3fr)]">
        <ReceiptChoices settings={settings} />
        <ReceiptPreview settings={settings} />
      </div>
      <SaveBar isSaved={settings.isSaved} busy={settings.isSaving} disabled={!settings.mayChange} />
    </form>
  );
}

/**
 * Keeps no state of its own. Without permission the fieldset turns off all its inputs at once,
 * while the preview lies outside it, so its redesign button still works.
 */
function ReceiptChoices({ settings }: { settings: Settings }) {
  // `nextNumber` is the shop's real next bill and comes from the hook, so it can differ from the
  // number on the sample receipt. `startProblem` is shown at the starting number as its error.
  const { presets, designId, design, paper, prefix, startNumber, startProblem, nextNumber } = settings;
  // `chooseDesign` is kept apart from `change`, which takes the paper, prefix and starting number
  // as partial changes. `isUnsaved` only picks the text of the status below; whether anything can
  // be edited hangs on `mayChange`.
  const { change, chooseDesign, isUnsaved, mayChange } = settings;
  return (
    <Card title="Invoice & Receipt">
      {!mayChange && (
        <p className="mb-3 rounded-lg bg-soft px-3 py-2 text-sm">
          Use "Redesign this receipt" to work on designs. Invoice numbering and the shop's default design need the
          Invoice tab permission.
        </p>
      )}
      <fieldset disabled={!mayChange} className="grid gap-3">
        <SelectField label="Default Receipt Design" value={designId} onChange={chooseDesign}>
          <optgroup label="Receipt designs - all businesses">
            {RECEIPT_TEMPLATES.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </optgroup>
          {presets.length > 0 && (
            <optgroup label="My Templates">
              {presets.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </optgroup>
          )}
        </SelectField>
        <div>
          <p className="field-label">Paper size</p>
          <ReceiptPaperButtons
            templateId={design.template.id}
            paper={paper}
            onChange={(chosen) => change({ paper: chosen })}
          />
          <p className="mt-1 text-sm text-muted">Choose a design and its paper size. The preview shows how it looks.</p>
        </div>
        <div className="grid grid-cols-2 gap-3">
          <TextField label="Invoice Prefix" value={prefix} onChange={(typed) => change({ prefix: typed })} />
          <NumberField
            label="Starting Number"
            decimals={0}
            value={startNumber}
            error={startProblem}
            onChange={(typed) => change({ startNumber: typed })}
          />
        </div>
        <p className="text-sm text-muted">{`The next bill will be ${nextNumber}. Numbers only go up, even with a new prefix.`}</p>
        <PrintChoiceStatus
          title={`${design.name} · ${paper}`}
          isUnsaved={isUnsaved}
          unsavedText="Not saved yet. Press Save to print receipts like this."
          savedText="Saved. Receipts print like this."
        />
      </fieldset>
    </Card>
  );
}

function ReceiptPreview({ settings: { design, paper, prefix, startNumber } }: { settings: Settings }) {
  const navigate = useNavigate();
  const canOpen = useCanOpen();
  // Not used in building the sample below, but listed among its dependencies: the receipt reads
  // the shop's details itself, so this is what redraws it when the name or logo changes.
  const shop = useBizInfo();
  const { template, options, footer, presetId } = design;
  // Passes null and 0 where a real sale would have earlier invoices to count from, so the sample's
  // number follows the typed prefix and starting number and uses up no real one.
  const number = `${prefix}${nextInvoice(null, startNumber, 0)}`;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the receipt reads the shop's details itself
  const html = useMemo(
    () =>
      sampleReceiptHtml({
        templateId: template.id,
        options,
        footer,
        number,
        paper,
        business: receiptBusiness(getBusinessTypeId()),
        itemCount: SAMPLE_ITEMS,
      }),
    [template, options, footer, number, paper, shop],
  );
  const redesign = () => {
    // Carries the design as it stands here, saved or not, with its paper. `presetId` goes along so
    // that the designer can tell which template the draft came from.
    const receiptDraft = { templateId: template.id, options, footer, paper, presetId };
    // The draft travels in the router's state and not in the address or the store, so going to the
    // designer saves nothing by itself.
    navigate(DESIGNER, { state: { receiptDraft, openWorkTab: true } });
  };

  return (
    <Card
      title="Receipt preview"
      subtitle={`${template.name} | ${paper} | Sample: ${SAMPLE_ITEMS} items`}
      actions={
        canOpen(DESIGNER) && (
          <RedesignButton icon={Palette} onClick={redesign}>
            Redesign this receipt
          </RedesignButton>
        )
      }
    >
      <div className="rounded-lg bg-soft p-3">
        <FittedPreview width={receiptPixelWidth(html)}>
          <ReceiptFrame html={html} />
        </FittedPreview>
      </div>
    </Card>
  );
}
