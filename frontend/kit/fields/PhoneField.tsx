import { useLayoutEffect, useRef } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { digitsOnly, formatPhone, PHONE_MAX_LENGTH } from "../../core/text/phones";
import { TextField, type TextFieldProps } from "./TextField";

/** A phone number of this country. It holds the digits alone, and shows them as people write them. */
export function PhoneField({ value, onChange, ...field }: Omit<TextFieldProps, "type" | "inputMode" | "ref">) {
  const input = useRef<HTMLInputElement>(null);
  /** How many digits stand before the cursor; a number that is written anew would send it to the end. */
  const cursor = useRef<number>(null);
  const shown = formatPhone(value);

  useLayoutEffect(() => {
    if (cursor.current === null || !input.current) return;
    const place = placeAfter(shown, cursor.current);
    input.current.setSelectionRange(place, place);
    cursor.current = null;
  });

  return (
    <TextField
      placeholder="03XX-XXXXXXX"
      {...field}
      ref={input}
      inputMode="tel"
      value={shown}
      onChange={(text) => {
        cursor.current = typedDigits(text.slice(0, input.current?.selectionStart ?? text.length)).length;
        onChange(typedDigits(text).slice(0, PHONE_MAX_LENGTH));
      }}
    />
  );
}

/** An Urdu keyboard has digits of its own. */
const typedDigits = (text: string): string => digitsOnly(normalizeSearch(text));

function placeAfter(text: string, digits: number): number {
  let place = 0;
  for (let left = digits; left > 0 && place < text.length; place++) if (/\d/.test(text.charAt(place))) left--;
  return place;
}
