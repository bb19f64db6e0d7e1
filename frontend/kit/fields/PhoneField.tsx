import { useLayoutEffect, useRef, useState } from "react";
import { formatPhone, isValidPhone, PHONE_MAX_LENGTH, typedDigits, WRONG_PHONE } from "../../core/text/phones";
import { TextField, type TextFieldProps } from "./TextField";

interface Props extends Omit<TextFieldProps, "type" | "inputMode" | "ref" | "onBlur"> {
  /** Says so as soon as it is left with what can't be a number. */
  checked?: boolean;
}

/** A phone number of this country. It holds the digits alone, and shows them as people write them. */
export function PhoneField({ value, onChange, checked, error, ...field }: Props) {
  const [isLeft, setLeft] = useState(false);
  // What an import has stored otherwise, and nobody touches, keeps nobody from saving the rest.
  const [typed, setTyped] = useState<string>();
  const isWrong = checked && isLeft && value === typed && value !== "" && !isValidPhone(value);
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
      error={error || (isWrong && WRONG_PHONE)}
      onBlur={() => setLeft(true)}
      onChange={(text) => {
        cursor.current = typedDigits(text.slice(0, input.current?.selectionStart ?? text.length)).length;
        setLeft(false);
        const digits = typedDigits(text).slice(0, PHONE_MAX_LENGTH);
        setTyped(digits);
        onChange(digits);
      }}
    />
  );
}

function placeAfter(text: string, digits: number): number {
  let place = 0;
  for (let left = digits; left > 0 && place < text.length; place++) if (/\d/.test(text.charAt(place))) left--;
  return place;
}
