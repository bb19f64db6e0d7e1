/*
 * Sets where the logo stands, how large it is, how far it is shifted and in which style. It takes
 * only options and change instead of the whole editor, and each choice sends one option.
 */
import { Minus, Plus } from "lucide-react";
import { Segments, SettingRow } from "../../../kit";
import type { ReceiptEditor } from "../editor";
import { NudgeRow } from "./NudgeRow";
import { LOGO_SIZES, SIDES, VARIANTS } from "./words";

/**
 * The order counts: NudgeRow lets the first button lower the offset and the second raise it. The
 * const assertion keeps this a pair, which the buttons prop demands, where a plain array would not
 * fit.
 */
const NUDGES = [
  { icon: Minus, label: "−" },
  { icon: Plus, label: "+" },
] as const;

export function LogoPanel({ options, change }: Pick<ReceiptEditor, "options" | "change">) {
  const { logoPosition, logoSize, logoVariant, logoOffset } = options;
  return (
    <>
      <SettingRow label="Position">
        <Segments
          label="Position"
          choices={SIDES}
          value={logoPosition}
          onChange={(chosen) => change({ logoPosition: chosen })}
        />
      </SettingRow>
      <SettingRow label="Size">
        <Segments
          label="Size"
          choices={LOGO_SIZES}
          value={logoSize}
          onChange={(chosen) => change({ logoSize: chosen })}
        />
      </SettingRow>
      <NudgeRow offset={logoOffset} step={2} onChange={(moved) => change({ logoOffset: moved })} buttons={NUDGES} />
      <SettingRow label="Style">
        <Segments
          label="Style"
          choices={VARIANTS}
          value={logoVariant}
          onChange={(chosen) => change({ logoVariant: chosen })}
        />
      </SettingRow>
    </>
  );
}
