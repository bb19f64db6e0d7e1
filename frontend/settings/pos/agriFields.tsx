import { useState } from "react";
import type { AgriConfig } from "../../../shared/records/settings";
import { getAgriSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { DateField, NumberField, Switch, TextField, useAction, useFeatureGuard } from "../../kit";
import { useSaveSettings } from "./shopSettings";
import { useLeftField } from "./useLeftField";

/** One of the agri settings as it is stored, and how to change it. */
function useAgriSetting<Name extends keyof AgriConfig>(name: Name, say?: (problem: string) => void) {
  const value = useStored(getAgriSettings)[name];
  const saveSettings = useSaveSettings();
  const mayDo = useFeatureGuard("Settings");
  const { run, error, setError } = useAction("The agriculture setting could not be saved.", say);

  /** `read` gives the new value or refuses; answers whether it is stored. */
  const save = async (read: () => AgriConfig[Name]): Promise<boolean> => {
    if (!mayDo("edit")) return false;
    return run(async () => {
      const next = read();
      if (next === value) return;
      await saveSettings({ agri: { [name]: next } }, "Agriculture setting saved");
    });
  };
  return { value, save, error, setError };
}

interface TypedProps<Name extends keyof AgriConfig> {
  name: Name;
  label: string;
  placeholder?: string;
  maxLength?: number;
  /** For a number: how many decimals can be typed. */
  decimals?: 2 | 3;
  isPercent?: boolean;
  /** What the text means, or a refusal. */
  read(typed: string): AgriConfig[Name];
}

/** A text or a number, saved when its field is left. */
export function AgriField<Name extends keyof AgriConfig>({
  name,
  read,
  decimals,
  isPercent,
  ...texts
}: TypedProps<Name>) {
  const { value, save, error, setError } = useAgriSetting(name);
  // Where 0 turns a rule off, an empty box says so.
  const isOff = value === 0 && texts.placeholder !== undefined;
  const typed = useLeftField(isOff ? "" : String(value), (text) => save(() => read(text)));
  const field = {
    ...texts,
    ...typed,
    error,
    onChange(text: string) {
      setError("");
      typed.onChange(text);
    },
  };
  return decimals ? <NumberField {...field} decimals={decimals} isPercent={isPercent} /> : <TextField {...field} />;
}

type DateName = "pesticideLicenceExpiry" | "fertilizerLicenceExpiry" | "seedLicenceExpiry";

/** A date, saved as soon as it is complete or cleared. */
export function AgriDate({ name, label }: { name: DateName; label: string }) {
  const { value, save } = useAgriSetting(name, showToast.error);
  const [chosen, choose] = useState<string>();
  const change = async (date: string) => {
    choose(date);
    await save(() => date);
    choose((now) => (now === date ? undefined : now));
  };
  return <DateField label={label} value={chosen ?? value} onChange={change} />;
}

export function KissanCardSwitch() {
  const { value, save } = useAgriSetting("kissanCard", showToast.error);
  return (
    <Switch
      label="Kissan Card payments"
      hint="Turn on only if the shop is a registered Kissan Card dealer. POS shows a Kissan Card button; the Dashboard, the bell and Sales History show what the bank still owes until you mark it received."
      checked={value}
      onChange={(isOn) => save(() => isOn)}
    />
  );
}

const ABOVE_RATE = [
  {
    value: "warn",
    text: "Warn (default)",
    note: "The cashier sees the notified rate and is asked whether to sell above it. The sale records it.",
  },
  {
    value: "block",
    text: "Block",
    note: "The sale cannot be completed until the price is at or below the notified rate.",
  },
] as const;

/** What happens to a sale above the notified rate. */
export function NotifiedPriceChoice() {
  const { value, save } = useAgriSetting("notifiedPrice", showToast.error);
  return (
    <fieldset aria-label="Notified fertilizer rate" className="grid grid-cols-2 gap-2">
      {ABOVE_RATE.map((choice) => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={choice.value === value}
          onClick={() => save(() => choice.value)}
          className="card flex flex-col px-3 py-2 text-left hover:border-focus aria-pressed:border-focus aria-pressed:ring-1 aria-pressed:ring-focus"
        >
          <span className="font-medium">{choice.text}</span>
          <span className="text-sm text-muted">{choice.note}</span>
        </button>
      ))}
    </fieldset>
  );
}
