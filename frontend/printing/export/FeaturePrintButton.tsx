import { Printer } from "lucide-react";
import type { PageWith } from "../../../shared/people/roles";
import { useAuth } from "../../core/auth";
import { Button } from "../../kit";

interface Props {
  /** The page whose right to print counts. */
  page: PageWith<"print">;
  /** Without it the screen itself is printed. */
  onPrint?(): void;
}

export function FeaturePrintButton({ page, onPrint = () => window.print() }: Props) {
  const mayPrint = useAuth().canFeature(page, "print");
  return (
    <Button icon={Printer} disabled={!mayPrint} onClick={onPrint}>
      Print
    </Button>
  );
}
