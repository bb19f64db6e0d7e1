/*
 * Draws the form section that counts godown stock apart from shop stock and names the godown.
 * Turning it on, or renaming it, is saved directly; turning it off first adds up what lies there,
 * and when a pack has any, a confirmation card stands between the tick and the save. The state
 * `asked` holds that count and, while set, shows the card. Saving goes through useSaveSettings, so
 * the section has to be rendered within ShopSettingsCards.
 */
import { Warehouse } from "lucide-react";
import { useRef, useState } from "react";
import { roundQty } from "../../../shared/money/quantities";
import type { GodownConfig } from "../../../shared/records/settings";
import { godownOf } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { readList, useGodownSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { Button, Checkbox, ConfirmationCard, FormSection, TextField, useAction, useFeatureGuard } from "../../kit";
import { useSaveSettings } from "./shopSettings";
import { useLeftField } from "./useLeftField";

/** What lies in the godown: how many packs, and how much of them together. */
interface Held {
  packs: number;
  quantity: number;
}

/**
 * Packs are counted by line, not by unit: godown parts of 4, 0 and 2.5 give 2 packs and a quantity
 * of 6.5. Parts of 0 or less are left out of both numbers.
 */
function heldInGodown(): Held {
  const parts = readList("pos_variants")
    .map(godownOf)
    .filter((part) => part > 0);
  // Rounded once after adding, since fractions leave a tail: 0.1 + 0.2 is 0.30000000000000004.
  return { packs: parts.length, quantity: roundQty(parts.reduce((sum, part) => sum + part, 0)) };
}

/** Whether the shop counts the goods of its godown apart, and what its people call it. */
export function GodownSettingsCard() {
  const settings = useGodownSettings();
  const { isShared } = useAuth();
  const saveSettings = useSaveSettings();
  const mayDo = useFeatureGuard("Settings");
  const { busy, run } = useAction("The godown setting could not be saved.", showToast.error);
  const [asked, ask] = useState<Held>();

  const save = async (godown: Partial<GodownConfig>) =>
    mayDo("edit") && run(() => saveSettings({ godown }, "Godown setting saved"));
  // The right to edit is checked before the question, so nobody is asked about a change they may
  // not make. The checkbox shows `settings.enabled`, so it stays ticked until the change is
  // stored.
  const turnOff = () => {
    if (!mayDo("edit")) return;
    const held = heldInGodown();
    if (held.packs > 0) ask(held);
    else void save({ enabled: false });
  };
  const name = useLeftField(settings.name, async (typed) => {
    // Answering true without saving makes useLeftField drop the draft: with "Godown" stored, a box
    // left blank shows "Godown" again. A save that answers false keeps the typed text.
    const next = typed.trim();
    return !next || next === settings.name || save({ name: next });
  });

  return (
    <FormSection icon={Warehouse} title="Godown stock" className="col-span-full">
      <p className="text-sm text-muted">
        For a shop that keeps most goods in a godown. Each pack then shows stock in the shop and in the godown (the
        total stays the same everywhere): the POS sells from the shop or delivers from the godown with an Urdu + English
        delivery slip, purchases say where goods came in, and Inventory → Transfer moves stock between the two.
      </p>
      <Checkbox
        label="Keep godown stock separately"
        checked={settings.enabled}
        onChange={(isOn) => (isOn ? void save({ enabled: true }) : turnOff())}
      />
      {settings.enabled && (
        <div className="w-80 max-w-full">
          <TextField label="Godown name" maxLength={40} {...name} />
        </div>
      )}
      {asked && (
        <CloseGodownQuestion
          held={asked}
          godown={settings.name}
          isShared={isShared}
          busy={busy}
          onConfirm={async () => {
            // The question is closed after the save has ended, so its buttons can show that they
            // are busy.
            await save({ enabled: false });
            ask(undefined);
          }}
          onCancel={() => ask(undefined)}
        />
      )}
    </FormSection>
  );
}

interface QuestionProps {
  held: Held;
  godown: string;
  isShared: boolean;
  busy: boolean;
  onConfirm(): void;
  onCancel(): void;
}

function CloseGodownQuestion({
  held: { packs, quantity },
  godown,
  isShared,
  busy,
  onConfirm,
  onCancel,
}: QuestionProps) {
  const keep = useRef<HTMLButtonElement>(null);
  // The name stands in the middle of a sentence here: "3 packs have 12.5 in the godown".
  const name = godown.toLowerCase();
  const subject = packs === 1 ? "1 pack has" : `${packs} packs have`;
  return (
    <ConfirmationCard
      title="Turn off godown stock?"
      description={`${subject} ${quantity} in the ${name}. Turning it off counts all of it as shop stock — the total stock does not change${isShared ? ", on every counter" : ""}. Turned on again, the ${name} begins empty: bring its goods there with “Transfer Stock”. Counted there, they would be in the books twice.`}
      icon={Warehouse}
      busy={busy}
      focusRef={keep}
      onCancel={onCancel}
      actions={
        <>
          <Button ref={keep} disabled={busy} onClick={onCancel}>
            Keep it on
          </Button>
          <Button variant="main" busy={busy} onClick={onConfirm}>
            Turn off
          </Button>
        </>
      }
    />
  );
}
