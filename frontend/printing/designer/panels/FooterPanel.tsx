/*
 * Edits the footer's words in a two-row field and keeps their look folded below it. The text and
 * the open section both live in the editor, so the panel has no state of its own.
 */
import { DesignerSection, TextAreaField } from "../../../kit";
import type { ReceiptEditor } from "../editor";
import { ElementAccordionItem } from "./ElementAccordionItem";
import { StylePanel } from "./StylePanel";

export function FooterPanel({ editor }: { editor: ReceiptEditor }) {
  const { footer, changeFooter, open, toggleOpen } = editor;
  return (
    <DesignerSection title="Footer">
      <TextAreaField label="Footer Text" rows={2} value={footer} onChange={changeFooter} />
      <ElementAccordionItem name="Footer Style" isOpen={open === "footer"} onToggle={() => toggleOpen("footer")}>
        <StylePanel of="footerStyle" editor={editor} />
      </ElementAccordionItem>
    </DesignerSection>
  );
}
