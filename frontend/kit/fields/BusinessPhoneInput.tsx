/*
 * Edits a phone number as a country and national digits, while the owner holds one normalized
 * string. Typing, pasting and choosing a country all end in handOut, which stores both parts and
 * reports the joined number. A value that differs from the last one reported or read is taken as
 * coming from outside and is split into its parts again. Input that doesn't fit changes nothing
 * and puts a notice in the place of the hint.
 */
import { parsePhoneNumberFromString } from "libphonenumber-js";
import { type ClipboardEvent, useId, useRef, useState } from "react";
import {
  businessPhoneDigitLimit,
  businessPhoneNationalDraft,
  type CountryCode,
  fitsBusinessPhoneDigits,
  HOME_COUNTRY,
  normalizeBusinessPhone,
} from "../../core/text/businessPhone";
import { classes } from "../classes";
import { ChoicePanel } from "./ChoicePanel";
import { COUNTRIES, type Country, findCountries } from "./countries";
import type { FieldWiring } from "./Field";
import { IconInput } from "./iconFields";
import { PickerButton } from "./PickerButton";

interface Props extends Partial<FieldWiring> {
  /** The stored number. */
  value: string;
  onChange(value: string): void;
  required?: boolean;
}

/** A stored number as the field shows it. */
function readNumber(value: string) {
  // The home country counts only for a number without a calling code. Text that can't be parsed is
  // shown as it is, with no country.
  const number = parsePhoneNumberFromString(value, HOME_COUNTRY);
  return { country: number?.country, digits: number?.nationalNumber ?? value };
}

/** A shop's phone number: its country, and the number as it is written there. */
export function BusinessPhoneInput({
  value,
  onChange,
  required = false,
  "aria-describedby": describedBy,
  ...wiring
}: Props) {
  const hintId = useId();
  const field = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const numberField = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  // Empty means that the usual hint about the digit limit is shown.
  const [notice, setNotice] = useState("");
  const [country, setCountry] = useState<CountryCode>(() => readNumber(value).country ?? HOME_COUNTRY);
  const [digits, setDigits] = useState(() => readNumber(value).digits);

  // Only a value from elsewhere is read: several countries share a calling code, and the chosen one stays.
  const [known, setKnown] = useState(value);
  // State is set while rendering, so the old digits never reach the screen. Known has to be set
  // along with the rest, or this would repeat without end.
  if (value !== known) {
    const number = readNumber(value);
    setKnown(value);
    // A value without a readable country, such as an emptied one, keeps the country that was
    // chosen.
    setCountry(number.country ?? country);
    setDigits(number.digits);
    setNotice("");
  }

  const handOut = (nextDigits: string, nextCountry: CountryCode) => {
    const next = normalizeBusinessPhone(nextDigits, nextCountry);
    setCountry(nextCountry);
    setDigits(nextDigits);
    setNotice("");
    // Noted before the owner hears of it: when the same string comes back as the value, it isn't
    // read again and can't switch the country.
    setKnown(next);
    onChange(next);
  };
  const update = (text: string, nextCountry = country) => {
    const draft = businessPhoneNationalDraft(text, nextCountry);
    // A draft that is too long is refused whole, not cut, so the digits stay as they were.
    if (fitsBusinessPhoneDigits(draft, nextCountry)) handOut(draft, nextCountry);
    else setNotice(`Up to ${businessPhoneDigitLimit(nextCountry)} digits for this country.`);
  };

  const paste = (event: ClipboardEvent<HTMLInputElement>) => {
    // The browser would cut the pasted text to maxLength before onChange saw it, and a number with
    // its calling code would lose its end.
    event.preventDefault();
    const text = event.clipboardData.getData("text").trim();
    const { selectionStart, selectionEnd } = event.currentTarget;
    // Without a plus the text goes in at the cursor or over the selection: 99 pasted over the
    // fourth and fifth digits of 5551234 gives 5559934.
    if (!text.startsWith("+")) {
      return update(
        digits.slice(0, selectionStart ?? digits.length) + text + digits.slice(selectionEnd ?? digits.length),
      );
    }
    // A number with a plus replaces the whole field and brings its own country. No home country is
    // given here, so one that names no country leads to the notice.
    const number = parsePhoneNumberFromString(text);
    if (number?.country) update(number.nationalNumber, number.country);
    else setNotice("Choose the country and enter a valid phone number.");
  };

  const chooseCountry = ({ code }: Country) => {
    // Another country starts with an empty number, and the owner hears of that at once. Choosing
    // the same one again keeps the digits.
    if (code !== country) handOut("", code);
    // Needed for the same country, where handOut hasn't cleared it.
    setNotice("");
    setOpen(false);
    numberField.current?.focus();
  };

  const limit = businessPhoneDigitLimit(country);
  // A country that isn't in the list is shown by its code, without a calling code.
  const { name, dial } = COUNTRIES.find(({ code }) => code === country) ?? { name: country, dial: "" };
  return (
    <div>
      <div ref={field} className="flex gap-2">
        <PickerButton
          ref={trigger}
          isOpen={isOpen}
          aria-label={`Phone country and calling code: ${name} +${dial}`}
          title={`${name} (+${dial}) — choose or search country`}
          aria-haspopup="dialog"
          onClick={() => setOpen(!isOpen)}
          onKeyDown={(event) => {
            // The arrow opens the panel as in a select box, and the page must not scroll with it.
            if (event.key !== "ArrowDown") return;
            event.preventDefault();
            setOpen(true);
          }}
          className="w-auto max-w-52 flex-none"
        >
          <span className="truncate max-sm:hidden">{name}</span>
          <span className="sm:hidden">{country}</span>
          <span className="text-muted">+{dial}</span>
        </PickerButton>
        <IconInput
          {...wiring}
          ref={numberField}
          type="tel"
          inputMode="numeric"
          aria-label="Phone number"
          aria-describedby={classes(hintId, describedBy)}
          placeholder="Phone number"
          required={required}
          maxLength={limit}
          value={digits}
          onChange={(event) => update(event.currentTarget.value)}
          onPaste={paste}
        />
        {isOpen && (
          <ChoicePanel
            anchor={field}
            label="Choose phone country"
            listLabel="Countries and calling codes"
            searchLabel="Search country or calling code"
            searchPlaceholder="Search country or code"
            nothingFound="No countries found"
            find={findCountries}
            current={country}
            onChoose={chooseCountry}
            onClose={() => setOpen(false)}
            onLeave={(backwards) => (backwards ? trigger : numberField).current?.focus()}
          >
            {(each) => (
              <>
                <span className="min-w-0 flex-1 truncate">{each.name}</span>
                <span className="text-muted">+{each.dial}</span>
              </>
            )}
          </ChoicePanel>
        )}
      </div>
      <p
        id={hintId}
        role={notice ? "status" : undefined}
        className={`mt-1 text-sm ${notice ? "text-warn" : "text-muted"}`}
      >
        {notice || `Up to ${limit} digits; country code is added automatically.`}
      </p>
    </div>
  );
}
