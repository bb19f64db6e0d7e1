/*
 * Shows the shop's saved designs as pictures, each with buttons to open, edit, copy or delete it.
 * Nothing is stored here: the presets, the one on show and the folding come from the caller, and
 * an action hands the whole preset back to it. A card turns its preset into a drawable design
 * before passing it to the thumbnail.
 */
import { useMemo } from "react";
import type { ReceiptPreset } from "../../../shared/records/receipt";
import { getPrinterSettings, type ShopProfile } from "../../core/settings";
import { SavedDesignActions, SavedDesignList } from "../../kit";
import { receiptTemplate } from "../designs/catalogue";
import { paperWidthFromSetting } from "../designs/papers";
import { DesignThumbnail } from "./DesignThumbnail";
import type { Sample } from "./sample";
import { savedDesign } from "./shownDesign";

/**
 * Shared by the list and its cards, so the list can pass these callbacks on untouched.
 */
interface Actions {
  onOpen(preset: ReceiptPreset): void;
  onEdit(preset: ReceiptPreset): void;
  onCopy(preset: ReceiptPreset): void;
  onDelete(preset: ReceiptPreset): void;
}

interface Props extends Actions {
  presets: readonly ReceiptPreset[];
  /** The one on show. */
  shownId: string | undefined;
  isOpen: boolean;
  onToggle(): void;
  sample: Sample;
  shop: ShopProfile;
}

/**
 * The rest holds the sample, the shop and the four actions. A prop added to Props but not named
 * here goes on to the cards as well.
 */
export function SavedDesigns({ presets, shownId, isOpen, onToggle, ...rest }: Props) {
  return (
    <SavedDesignList
      count={presets.length}
      shownId={shownId}
      isOpen={isOpen}
      onToggle={onToggle}
      none={'No saved templates yet — customise a design below and use "Save as Copy".'}
    >
      {presets.map((preset) => (
        <SavedDesign key={preset.id} preset={preset} isShown={preset.id === shownId} {...rest} />
      ))}
    </SavedDesignList>
  );
}

interface SavedDesignProps extends Actions {
  preset: ReceiptPreset;
  isShown: boolean;
  sample: Sample;
  shop: ShopProfile;
}

function SavedDesign({ preset, isShown, sample, shop, onOpen, onEdit, onCopy, onDelete }: SavedDesignProps) {
  // The preset is spread last, so its own paper wins and the printer's setting serves only a
  // preset without one. That setting is read when the preset changes, not on each render.
  const design = useMemo(
    () => savedDesign({ paper: paperWidthFromSetting(getPrinterSettings().paperSize), ...preset }),
    [preset],
  );
  // A card that is not on show gets undefined, which leaves the attribute out instead of writing
  // "false".
  return (
    <div className="scroll-mt-10 scroll-mb-2" aria-current={isShown || undefined}>
      <button type="button" aria-pressed={isShown} onClick={() => onOpen(preset)} className="design-choice">
        <DesignThumbnail title={preset.name} design={design} sample={sample} shop={shop} />
        <span className="mt-1.5 block truncate font-strong" title={preset.name}>
          {preset.name}
        </span>
        <span className="block text-sm text-muted">{receiptTemplate(preset.templateId).name}</span>
      </button>
      <SavedDesignActions
        name={preset.name}
        onEdit={() => onEdit(preset)}
        onCopy={() => onCopy(preset)}
        onDelete={() => onDelete(preset)}
      />
    </div>
  );
}
