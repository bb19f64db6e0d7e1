/*
 * Lays out the settings of a farm supply shop as titled blocks, each with a note that explains its
 * rule to the shopkeeper. The card holds no state and passes no values down: a field gets the name
 * of its setting and a `read` function, and the choice, switch and date controls look after their
 * own settings. Text typed into a field goes through its `read` function, which yields the value
 * to store or a message. A new setting therefore needs a name that the stored settings know and a
 * reader that fits its limits.
 */
import { Sprout } from "lucide-react";
import type { ReactNode } from "react";
import { classes, FormSection } from "../../kit";
import { AgriDate, AgriField, KissanCardSwitch, NotifiedPriceChoice } from "./agriFields";
import { readAlertDays, readBagLimit, readDueDay, readLateCharge, readText } from "./agriValues";

/**
 * Shared by the three licence numbers, so that they keep the same limit.
 */
const LICENCE_LENGTH = 60;
/**
 * A due day is written MM-DD, for example 05-31: two digits, a hyphen and two digits. The length
 * can't tell a real day from 02-30; `readDueDay` has to do that.
 */
const DAY_LENGTH = 5;

/** The rules of a shop that sells farm supplies. */
export function AgriSettingsCard() {
  // The notes promise behaviour that lies elsewhere, such as 0 meaning off, blank categories
  // meaning all khaad, and the 30 days before a licence expires. Whoever changes one of those
  // rules has to change the wording here too. Labels matter beyond their looks, since the panel
  // tests find the fields by their exact text. Licence numbers and expiry dates alternate in a
  // two-column grid, so a new licence needs both to keep the rows aligned.
  return (
    <FormSection icon={Sprout} title="Agriculture" className="col-span-full">
      <KissanCardSwitch />
      <div className="grid items-start gap-x-6 gap-y-4 xl:grid-cols-2">
        <Rule
          title="Notified fertilizer rate"
          note="When a product's price is above the Notified Max Price set on it. Keep the notified rates up to date in Products."
        >
          <NotifiedPriceChoice />
        </Rule>
        <Rule
          title="Dealer licence numbers"
          note="Printed on every cash memo. Leave blank what the shop does not hold. With an expiry date, the bell reminds you 30 days before renewal."
        >
          <div className="grid grid-cols-[1fr_9rem] gap-2">
            <AgriField
              name="pesticideLicence"
              label="Pesticide licence no"
              maxLength={LICENCE_LENGTH}
              read={readText}
            />
            <AgriDate name="pesticideLicenceExpiry" label="Pesticide licence expiry" />
            <AgriField
              name="fertilizerLicence"
              label="Fertilizer dealer reg. no"
              maxLength={LICENCE_LENGTH}
              read={readText}
            />
            <AgriDate name="fertilizerLicenceExpiry" label="Fertilizer reg. expiry" />
            <AgriField name="seedLicence" label="Seed dealer licence no" maxLength={LICENCE_LENGTH} read={readText} />
            <AgriDate name="seedLicenceExpiry" label="Seed licence expiry" />
          </div>
        </Rule>
        <Rule
          isWide
          title="Bags per CNIC per day"
          note="Optional, for scarce fertilizer. When set, these bills need the farmer's CNIC (customer CNIC or Kissan Card) and today's earlier bills of the same CNIC are counted. 0 = off."
        >
          <div className="grid grid-cols-[10rem_1fr] gap-2">
            <AgriField
              name="bagLimit"
              label="Bags per CNIC per day"
              placeholder="0 (off)"
              decimals={2}
              read={readBagLimit}
            />
            <AgriField
              name="bagLimitCategories"
              label="Khaad categories (comma separated; blank = all khaad)"
              maxLength={200}
              read={readText}
            />
          </div>
        </Rule>
        <Rule
          isWide
          title="Return before expiry"
          note="The bell lists fertilizer, pesticide and seed batches in stock that expire within these days, so they can be returned or replaced with the company in time. 0 = off."
        >
          <div className="w-40">
            <AgriField name="returnAlertDays" label="Days before expiry" decimals={2} read={readAlertDays} />
          </div>
        </Rule>
        <Rule
          isWide
          title="Season credit (due at harvest)"
          note="Credit taken October–March is Rabi, April–September is Kharif. Each season is due on its day below (month-day). The late-payment charge is optional (0 = off): a monthly % on what is still unpaid after the due date, posted only when an administrator adds it, as its own line on the customer account; bills never change."
        >
          <div className="grid grid-cols-[repeat(3,11rem)] gap-2">
            <AgriField
              name="rabiDue"
              label="Rabi due (MM-DD)"
              placeholder="05-31"
              maxLength={DAY_LENGTH}
              read={readDueDay}
            />
            <AgriField
              name="kharifDue"
              label="Kharif due (MM-DD)"
              placeholder="12-15"
              maxLength={DAY_LENGTH}
              read={readDueDay}
            />
            <AgriField
              name="lateChargePercent"
              label="Late charge % per month"
              isPercent
              placeholder="0 (off)"
              decimals={3}
              read={readLateCharge}
            />
          </div>
        </Rule>
      </div>
    </FormSection>
  );
}

interface RuleProps {
  title: string;
  note: string;
  /**
   * Left out, the block takes one column of the card's grid; set, it spans both.
   */
  isWide?: boolean;
  children: ReactNode;
}

/**
 * The span applies from the `xl` width on, where the card has two columns; below that all blocks
 * are stacked and `isWide` changes nothing. The children come after the note as a second grid row,
 * so they bring their own inner layout.
 */
function Rule({ title, note, isWide, children }: RuleProps) {
  return (
    <section className={classes("grid gap-2", isWide && "xl:col-span-2")}>
      <div>
        <h3 className="font-semibold">{title}</h3>
        <p className="text-sm text-muted">{note}</p>
      </div>
      {children}
    </section>
  );
}
