import { type LucideIcon, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { Button, DangerQuestion } from "../../kit";

interface Props {
  icon: LucideIcon;
  label: string;
  title: string;
  message: string;
  /** The question closes when it has ended; what it throws is shown there. */
  onConfirm(): Promise<unknown>;
}

/** A button that asks before it does what can't be taken back. */
export function ConfirmActionButton({ icon, label, title, message, onConfirm }: Props) {
  const [isAsked, setAsked] = useState(false);
  const confirm = async () => {
    await onConfirm();
    setAsked(false);
  };
  return (
    <>
      <Button icon={icon} onClick={() => setAsked(true)}>
        {label}
      </Button>
      {isAsked && (
        <DangerQuestion
          title={title}
          description={message}
          icon={TriangleAlert}
          action="Confirm"
          onConfirm={confirm}
          onCancel={() => setAsked(false)}
        />
      )}
    </>
  );
}
