/*
 * Shows the shop's logo or an empty frame, with one button to choose a picture and a small one to
 * remove it. A chosen file goes through `prepareImage` and reaches the parent through `onChange`;
 * no picture is kept here. Removing sends the empty string, which is drawn as no logo.
 */
import { Building2, Upload, X } from "lucide-react";
import { useRef } from "react";
import { LOGO_IMAGE_MAX_SIDE, prepareImage } from "../../core/pictures/images";
import { Button, type FieldWiring, FileField } from "../../kit";

interface Props extends FieldWiring {
  /** The picture's data address, or empty. */
  value: string;
  onChange(logo: string): void;
}

export function LogoChooser({ value, onChange, ...wiring }: Props) {
  // The visible button passes its click on to the file input through this ref.
  const fileField = useRef<HTMLInputElement>(null);

  const take = async (file: File | undefined) => {
    if (!file) return;
    // The shop does well without a logo: a file that is no picture leaves everything as it was.
    const logo = await prepareImage(file, LOGO_IMAGE_MAX_SIDE).catch(() => null);
    // A failed preparation has become null by now, so it never reaches the parent, and the empty
    // string that means removal is not sent from here either.
    if (logo) onChange(logo);
  };
  return (
    <div className="flex items-center gap-2.5">
      {value ? (
        <span className="group relative size-9.5 flex-none">
          <img src={value} alt="Shop logo" className="size-full rounded-lg border border-border object-contain" />
          <button
            type="button"
            aria-label="Remove logo"
            title="Remove logo"
            onClick={() => onChange("")}
            className="absolute -top-1.5 -right-1.5 grid size-4.5 place-items-center rounded-full bg-bad text-card opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
          >
            <X size={12} strokeWidth={3} aria-hidden />
          </button>
        </span>
      ) : (
        <span className="grid size-9.5 flex-none place-items-center rounded-lg border border-dashed border-input text-muted">
          <Building2 size={16} aria-hidden />
        </span>
      )}
      <Button {...wiring} icon={Upload} onClick={() => fileField.current?.click()} className="min-h-9.5">
        {value ? "Change" : "Upload"}
      </Button>
      <FileField ref={fileField} accept="image/*" onChoose={take} />
    </div>
  );
}
