/*
 * Offers the papers that `receiptPapersFor` gives for a template as segments, and passes the
 * picked one to the caller, which holds the current value.
 */
import { Segments } from "../../kit";
import { type Paper, receiptPapersFor } from "./papers";

interface Props {
  templateId: string;
  paper: Paper;
  onChange(paper: Paper): void;
}

/** The papers that a design prints on. */
export function ReceiptPaperButtons({ templateId, paper, onChange }: Props) {
  const choices = receiptPapersFor(templateId).map((each) => ({ value: each, text: each }));
  return <Segments label="Receipt paper size" choices={choices} value={paper} onChange={onChange} />;
}
