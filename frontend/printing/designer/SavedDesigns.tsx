import { ChevronDown } from "lucide-react";
import { useEffect, useMemo, useRef } from "react";
import type { ReceiptPreset } from "../../../shared/records/receipt";
import { getPrinterSettings, type ShopProfile } from "../../core/settings";
import { SavedDesignActions } from "../../kit";
import { receiptTemplate } from "../designs/catalogue";
import { paperWidthFromSetting } from "../designs/papers";
import { DesignThumbnail } from "./DesignThumbnail";
import type { Sample } from "./sample";
import { savedDesign } from "./shownDesign";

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

/** The designs that the shop saved. Their heading stays in sight, however long the list above it is. */
export function SavedDesigns({ presets, shownId, isOpen, onToggle, ...rest }: Props) {
  const list = useRef<HTMLDivElement>(null);
  const press = (heading: HTMLElement) => {
    const isBelow = (list.current?.getBoundingClientRect().top ?? 0) > heading.getBoundingClientRect().bottom + 1;
    if (isBelow) list.current?.scrollIntoView();
    else onToggle();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: also where another copy is shown
  useEffect(() => {
    const shown = list.current?.querySelector("[aria-current]") ?? list.current;
    shown?.scrollIntoView({ block: "nearest" });
  }, [isOpen, shownId]);

  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={(event) => press(event.currentTarget)}
        className="sticky top-0 bottom-0 z-10 mt-3 flex h-9 w-full items-center justify-between border-y border-line bg-card font-semibold"
      >
        {presets.length > 0 ? `My Templates (${presets.length})` : "My Templates"}
        <ChevronDown size={15} className={isOpen ? "rotate-180" : undefined} aria-hidden />
      </button>
      {isOpen && (
        <div ref={list} className="design-choices scroll-mt-10 scroll-mb-10 pt-2">
          {presets.length === 0 && (
            <p className="text-sm text-muted">
              No saved templates yet — customise a design below and use "Save as Copy".
            </p>
          )}
          {presets.map((preset) => (
            <SavedDesign key={preset.id} preset={preset} isShown={preset.id === shownId} {...rest} />
          ))}
        </div>
      )}
    </>
  );
}

interface SavedDesignProps extends Actions {
  preset: ReceiptPreset;
  isShown: boolean;
  sample: Sample;
  shop: ShopProfile;
}

function SavedDesign({ preset, isShown, sample, shop, onOpen, onEdit, onCopy, onDelete }: SavedDesignProps) {
  const design = useMemo(
    () => savedDesign({ paper: paperWidthFromSetting(getPrinterSettings().paperSize), ...preset }),
    [preset],
  );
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
