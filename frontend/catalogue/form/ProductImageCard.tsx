/*
 * Shows the one picture of a product and lets it be chosen, replaced or removed. The large area
 * and the small plus button both click the same file field, and the chosen file goes to onChoose.
 * The card keeps no picture itself: what it shows changes when the parent passes another image.
 */
import { ImagePlus, Plus, X } from "lucide-react";
import { useRef } from "react";
import { Card, FileField, IconButton } from "../../kit";
import { ProductImage } from "../ProductImage";

interface Props {
  /**
   * Empty means no picture: the upload prompt is shown then, and the small tile with its remove
   * button is left out.
   */
  image: string;
  /**
   * Can be called without a file. The field's accept list only narrows what the browser's file
   * chooser offers, so a file of another type can still arrive here; its type and size are for the
   * handler to check.
   */
  onChoose(file: File | undefined): void;
  onRemove(): void;
}

/** The product's picture. It has one: another one takes its place. */
export function ProductImageCard({ image, onChoose, onRemove }: Props) {
  const chooser = useRef<HTMLInputElement>(null);
  // Clicking the field from code opens the browser's file chooser, which lets ordinary buttons
  // stand in for it. Nothing happens while the field isn't mounted.
  const choose = () => chooser.current?.click();
  return (
    <Card title="Product Image" className="self-start" actions={<span className="text-sm text-muted">Optional</span>}>
      <FileField ref={chooser} accept="image/png,image/jpeg,image/webp" onChoose={onChoose} />
      <button
        type="button"
        onClick={choose}
        className="group relative grid h-66 w-full place-items-center overflow-hidden rounded-lg border border-dashed border-input"
      >
        {image ? (
          <>
            <ProductImage src={image} alt="Product" className="absolute size-full object-contain" />
            <span className="absolute inset-x-0 bottom-0 bg-soft py-1 text-sm font-medium opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100">
              Change image
            </span>
          </>
        ) : (
          <span className="grid justify-items-center gap-1">
            <ImagePlus size={28} className="text-accent" aria-hidden />
            <span className="font-medium">
              Click to upload <span className="font-normal text-muted">(optional)</span>
            </span>
            <span className="text-sm text-muted">PNG, JPG, WEBP up to 10MB</span>
          </span>
        )}
      </button>
      {image && (
        <div className="mt-2 flex gap-2">
          <span className="group relative size-14 overflow-hidden rounded-lg border border-border">
            <ProductImage src={image} className="size-full object-cover" />
            <span className="absolute inset-x-0 bottom-0 bg-soft text-center text-2xs">Main</span>
            <span className="absolute top-0 right-0 rounded-md bg-card opacity-0 group-focus-within:opacity-100 group-hover:opacity-100">
              <IconButton icon={X} label="Remove image" onClick={onRemove} />
            </span>
          </span>
          <button
            type="button"
            aria-label="Add another image"
            title="Add another image"
            onClick={choose}
            className="grid size-14 place-items-center rounded-lg border border-dashed border-input text-muted"
          >
            <Plus size={18} aria-hidden />
          </button>
        </div>
      )}
    </Card>
  );
}
