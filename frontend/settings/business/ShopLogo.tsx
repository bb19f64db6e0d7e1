/*
 * Shows the current logo, or an icon where there is none, and lets another picture be chosen. A
 * chosen file is prepared within the maximum side and handed to the parent, which keeps it and
 * passes it back as `logo`; nothing is stored here.
 */
import { Building2, Upload } from "lucide-react";
import { useRef } from "react";
import { LOGO_IMAGE_MAX_SIDE, pictureAddress, prepareImage } from "../../core/pictures/images";
import { showToast } from "../../core/showToast";
import { Button, FileField, useAction } from "../../kit";

interface Props {
  /** A data address or a stored picture; empty for none. */
  logo: string;
  onChoose(logo: string): void;
}

/** The shop's logo, and the way to another one. */
export function ShopLogo({ logo, onChoose }: Props) {
  // Lets the button open the file picker by clicking the file field.
  const fileField = useRef<HTMLInputElement>(null);
  const reading = useAction("The image could not be read.", showToast.error);

  // Does nothing without a file. `onChoose` runs after the image has been prepared, so one that
  // can't be read leaves the present logo in place and shows the error.
  const take = (file: File | undefined) =>
    file && reading.run(async () => onChoose(await prepareImage(file, LOGO_IMAGE_MAX_SIDE)));
  return (
    <div className="flex items-center gap-3">
      <span className="grid size-14 flex-none place-items-center overflow-hidden rounded-lg border border-border text-muted">
        {logo ? (
          <img src={pictureAddress(logo)} alt="Shop logo" className="size-full object-contain" />
        ) : (
          <Building2 size={22} aria-hidden />
        )}
      </span>
      <div className="min-w-0 flex-1">
        <p className="font-semibold">Shop Logo</p>
        <p className="text-sm text-muted">PNG or JPG. Preview only until you press Save Changes.</p>
      </div>
      <Button icon={Upload} busy={reading.busy} onClick={() => fileField.current?.click()}>
        {logo ? "Change Logo" : "Upload Logo"}
      </Button>
      <FileField ref={fileField} accept="image/*" onChoose={take} />
    </div>
  );
}
