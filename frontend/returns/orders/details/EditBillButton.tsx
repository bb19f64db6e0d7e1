import { Pencil } from "lucide-react";
import { useNavigate } from "react-router";
import { BILL_EDIT_RIGHTS } from "../../../../shared/people/roles";
import { useAuth } from "../../../core/auth";
import { Button, useFeatureGuard } from "../../../kit";

/** Takes a bill to the sale screen to be edited; that screen knows whether it still can be. */
export function EditBillButton({ orderId, onOpen }: { orderId: string; onOpen(): void }) {
  const { posPermissions } = useAuth();
  const may = useFeatureGuard("Orders");
  const navigate = useNavigate();
  if (!BILL_EDIT_RIGHTS.every((right) => posPermissions[right])) return null;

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
