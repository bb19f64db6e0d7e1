import { Landmark } from "lucide-react";
import { useKissanReceivable } from "../../agri";
import { Badge, Button, classes } from "../../kit";

interface Props {
  isOpen: boolean;
  onClick(): void;
}

/** Opens what the bank owes for Kissan Card bills, in shops that have to do with these cards. */
export function KissanCardButton({ isOpen, onClick }: Props) {
  const { show, due, lateCount } = useKissanReceivable();
  if (!show) return null;
  return (
    <Button icon={Landmark} aria-expanded={isOpen} className={classes(lateCount > 0 && "text-warn")} onClick={onClick}>
      Kissan Card
      {due.length > 0 && <Badge tone={lateCount > 0 ? "warn" : "neutral"}>{`${due.length} due`}</Badge>}
    </Button>
  );
}
