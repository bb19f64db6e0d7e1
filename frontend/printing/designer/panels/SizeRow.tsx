/*
 * Offers the three text sizes as one labelled row; the value and its handler go straight to the
 * segments.
 */
import type { TextSize } from "../../../../shared/records/receipt";
import { Segments, SettingRow } from "../../../kit";
import { SIZES } from "./words";

interface Props {
  label: string;
  value: TextSize;
  onChange(size: TextSize): void;
}

export function SizeRow({ label, ...size }: Props) {
  return (
    <SettingRow label={label}>
      <Segments label={label} choices={SIZES} {...size} />
    </SettingRow>
  );
}
