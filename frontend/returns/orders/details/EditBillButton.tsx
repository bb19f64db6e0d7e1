import { Pencil } from "lucide-react";
import { useNavigate } from "react-router";
import type { PosRight } from "../../../../shared/people/roles";
import { useAuth } from "../../../core/auth";
import { Button, useFeatureGuard } from "../../../kit";

/** An edit may change any line of the bill, take goods back and settle the difference. */
const NEEDED_RIGHTS: readonly PosRight[] = ["canEditCart", "canCompleteSale", "canDeleteCartItem", "canProcessReturn"];

/** Takes a bill to the sale screen to be edited; that screen knows whether it still can be. */
export function EditBillButton({ orderId, onOpen }: { orderId: string; onOpen(): void }) {
  const { posPermissions } = useAuth();
  const may = useFeatureGuard("Orders");
  const navigate = useNavigate();
  if (!NEEDED_RIGHTS.every((right) => posPermissions[right])) return null;

  const edit = () => {
    if (!may("edit")) return;
    onOpen();
    navigate(`/pos?edit=${encodeURIComponent(orderId)}`);
  };
  return (
    <Button icon={Pencil} onClick={edit}>
      Edit Bill
    </Button>
  );
}
