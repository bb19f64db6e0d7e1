/*
 * Lets a user say whether and how the barcodes of a weighing scale are read. The controls keep no
 * state of their own: they show the stored setting, and a change goes through the permission check
 * to saveScaleBarcode and ends in a toast or an error. The two selects and the worked example
 * depend on the checkbox being ticked.
 */
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { getScaleBarcode, saveScaleBarcode } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { Card, Checkbox, SelectField, useFeatureGuard } from "../../kit";
import { scaleExample } from "./scaleExample";

/**
 * The ten choices "20" to "29", kept as text because the prefix is joined to other digits and not
 * counted with.
 */
const PREFIXES = Array.from({ length: 10 }, (_, digit) => `2${digit}`);

/** How the sale screen reads the labels of a weighing scale. Each change acts at once. */
export function ScaleBarcodeCard() {
  const scale = useStored(getScaleBarcode);
  const mayDo = useFeatureGuard("Settings");
  // Takes just the field that changed, so a control does not have to know the values of the
  // others.
  const change = (changes: Partial<ScaleBarcodeConfig>) => {
    // Without the permission nothing is sent, and the control goes on showing the stored value.
    if (!mayDo("edit")) return;
    // The failure handler is the second argument of then, so it hears of a failed save and not of
    // an error thrown while the success toast is shown.
    saveScaleBarcode(changes).then(
      () => showToast.success("Scale barcode setting saved"),
      (error) => showFailure(error, "The scale barcode setting could not be saved."),
    );
  };
  return (
    <Card
      title="Weighing scale labels"
      subtitle="Enable only if your weighing machine prints barcode labels for loose goods such as rice, sugar or lentils. Scanning that label adds the product and its weight or price automatically. Leave unchecked for regular product barcodes or a scale that does not print labels."
    >
      <div className="grid gap-3">
        <Checkbox
          label="Read scale labels"
          hint="For barcode labels printed by a weighing machine. Off by default."
          checked={scale.enabled}
          onChange={(enabled) => change({ enabled })}
        />
        <div className="grid max-w-100 grid-cols-2 gap-3">
          <SelectField
            label="Label starts with"
            disabled={!scale.enabled}
            value={scale.prefix}
            onChange={(prefix) => change({ prefix })}
          >
            {PREFIXES.map((prefix) => (
              <option key={prefix}>{prefix}</option>
            ))}
          </SelectField>
          <SelectField
            label="Label carries"
            disabled={!scale.enabled}
            value={scale.value}
            onChange={(value) => change({ value })}
          >
            <option value="weight">Weight (grams)</option>
            <option value="price">Price (rupees)</option>
          </SelectField>
        </div>
        {scale.enabled && (
          <p className="text-sm text-muted">
            Match these settings to your scale. Give each loose product a 5-digit item barcode, e.g. 00123, and use the
            same code on the scale. {scaleExample(scale)}
          </p>
        )}
      </div>
    </Card>
  );
}
