/*
 * Lets the user try label designs on a sample product and store one as the shop's default. The
 * choice is held by `BarcodeSettings`; the gallery and the notice about narrow labels both set it,
 * and the preview, the status text and the redesign button follow it. Choosing stores nothing:
 * that waits for Save. A grocery shop also gets the card for its scale's barcodes, if the role may
 * change these settings.
 */
import { Palette } from "lucide-react";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import type { LabelTemplate } from "../../../shared/records/label";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { saveDefaultBarcodeTemplateId, useBusinessType } from "../../core/settings";
import { useBizInfo } from "../../core/settings/useBizInfo";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { Button, Card, useAction, useCanOpen, useDirtyGuard, useFeatureGuard, useSavedNote } from "../../kit";
import {
  CANVAS_DPI,
  getAllTemplates,
  getDefaultTemplate,
  type LabelProduct,
  labelPreviewHtml,
  narrowDesign,
  PRINT_SCALE,
  sizeText,
} from "../../labels";
import { FittedPreview } from "../FittedPreview";
import { PrintChoiceStatus } from "../PrintChoiceStatus";
import { RedesignButton } from "../RedesignButton";
import { SaveBar } from "../SaveBar";
import { LabelDesignGallery } from "./LabelDesignGallery";
import { ScaleBarcodeCard } from "./ScaleBarcodeCard";
import { sampleLabelProduct } from "./sampleLabelProduct";

const DESIGNER = "/barcode-designer";

/** The design that the shop's labels are printed with, and how the labels of its weighing scale are read. */
export function BarcodeSettings() {
  const designs = useStored(getAllTemplates);
  const stored = useStored(getDefaultTemplate);
  const [chosenId, choose] = useState<string>();
  // Falls back to the stored default while nothing has been chosen, and also when the chosen
  // design is no longer in the list.
  const chosen = designs.find(({ id }) => id === chosenId) ?? stored;
  // Compared by id, so going back to the stored design counts as no change.
  const isEdited = chosen.id !== stored.id;

  const { products } = useProducts();
  const { name: shopName } = useBizInfo();
  const product = useMemo(() => sampleLabelProduct(products, shopName), [products, shopName]);

  const mayDo = useFeatureGuard("Settings");
  const mayChange = useAuth().canAccessPage("Settings: Barcode");
  const saving = useAction("The default label could not be saved.", showToast.error);
  // The note is shown only while the choice matches the stored design, so picking another one
  // hides it at once.
  const [isSaved, saySaved] = useSavedNote();
  // A role that may only look can still try designs, but has nothing to save and so isn't held
  // back on leaving.
  useDirtyGuard(isEdited && mayChange);
  const { id: businessType } = useBusinessType();

  // The saved note comes after the awaited write, so a failed one never shows it; the message
  // given to `useAction` is for that case.
  const save = () => {
    if (!mayDo("edit")) return;
    void saving.run(async () => {
      await saveDefaultBarcodeTemplateId(chosen.id);
      saySaved();
    });
  };
  return (
    <div className="grid gap-2.5">
      <div className="grid gap-2.5">
        <div className="grid items-start gap-2.5 lg:grid-cols-[minmax(0,3fr)_minmax(17rem,2fr)]">
          <LabelDesignGallery designs={designs} chosenId={chosen.id} onChoose={choose} product={product} />
          <Card title="Barcode & Label Settings">
            <div className="grid gap-3">
              <LabelPreviewPanel design={chosen} product={product} shopName={shopName} />
              <NarrowNotice design={chosen} product={product} onChoose={choose} />
              <PrintChoiceStatus
                title={chosen.name}
                isUnsaved={isEdited}
                unsavedText={mayChange ? "Not saved yet. Press Save to print labels like this." : NOT_ALLOWED}
                savedText="Saved. Print Labels and stock labels use this design."
              />
              <RedesignLabel design={chosen} />
            </div>
          </Card>
        </div>
        <SaveBar type="button" isSaved={isSaved && !isEdited} busy={saving.busy} disabled={!mayChange} onClick={save} />
      </div>
      {businessType === "grocery" && mayChange && <ScaleBarcodeCard />}
    </div>
  );
}

/**
 * Declared below its use, which works because the component reads it when it renders, after the
 * module has loaded.
 */
const NOT_ALLOWED = "Only a look: your role may not change the label. Ask the administrator.";

interface NoticeProps {
  design: LabelTemplate;
  product: LabelProduct;
  onChoose(id: string): void;
}

/** Says that the shop's barcodes don't fit the design, and offers one that holds them. */
function NarrowNotice({ design, product, onChoose }: NoticeProps) {
  // No result means there is nothing to warn about. A result may come without a fitting design,
  // and then the message stands alone with no button. The button just selects the design, which
  // still has to be saved.
  const narrow = narrowDesign(design, product);
  if (!narrow) return null;
  const { message, fitting } = narrow;
  return (
    <div role="note" className="grid gap-2 rounded-lg bg-warn-soft px-3 py-2 text-warn">
      <p>{message}</p>
      {fitting && (
        <Button size="sm" className="justify-self-start" onClick={() => onChoose(fitting.id)}>
          {`Choose ${sizeText(fitting)}`}
        </Button>
      )}
    </div>
  );
}

function RedesignLabel({ design }: { design: LabelTemplate }) {
  // Both hooks run before the early return, as React needs the same hooks in the same order on
  // each render. The button hands the design over in the router state, so the address stays the
  // plain designer path.
  const navigate = useNavigate();
  if (!useCanOpen()(DESIGNER)) return null;
  return (
    <div>
      <p className="mb-2 text-sm text-muted">
        Want changes? Open this label in the Designer and make an editable copy. Saved copies appear in My templates.
      </p>
      <RedesignButton
        icon={Palette}
        onClick={() => navigate(DESIGNER, { state: { labelDraft: design, openWorkTab: true } })}
      >
        Redesign this label
      </RedesignButton>
    </div>
  );
}

interface PreviewProps {
  design: LabelTemplate;
  product: LabelProduct;
  shopName: string;
}

/** The page around the label. */
const MARGINS = 20;

/** One label of a design at its true size. */
function LabelPreviewPanel({ design, product, shopName }: PreviewProps) {
  // Rounded up so that a fraction of a pixel doesn't cut off the label's edge, then widened by the
  // page margins. A scaled width of 151.2 would give 152 + 20 = 172.
  const width = Math.ceil(design.canvasW * PRINT_SCALE) + MARGINS;
  const height = Math.ceil(design.canvasH * PRINT_SCALE) + MARGINS;
  // The label is drawn in a frame with a document of its own, so the app's style sheets don't
  // reach it. The frame gets the computed size, and `FittedPreview` is told the same width.
  return (
    <section className="grid gap-2">
      <h3 className="flex gap-1 text-sm text-muted">
        <span className="flex-none">{`Preview · ${design.canvasW / CANVAS_DPI}×${design.canvasH / CANVAS_DPI} mm ·`}</span>
        <span className="min-w-0 truncate">{product.name}</span>
      </h3>
      <FittedPreview width={width}>
        <iframe
          title="Label preview"
          sandbox=""
          srcDoc={labelPreviewHtml(design, product, shopName)}
          className="rounded-lg border-0"
          style={{ width, height }}
        />
      </FittedPreview>
    </section>
  );
}
