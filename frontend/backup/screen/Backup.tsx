import { ArrowLeft } from "lucide-react";
import { useNavigate } from "react-router";
import { Button, Page } from "../../kit";
import { BackupCards } from "./BackupCards";

interface Props {
  /** Within the settings, which have a heading of their own. */
  embedded?: boolean;
}

/** Where the shop's data is kept safe, and brought back. */
export function Backup({ embedded = false }: Props) {
  const navigate = useNavigate();
  if (embedded) return <BackupCards />;
  return (
    <Page title="Backup & Restore" subtitle="Protect your business data">
      <BackupCards />
      <Button variant="quiet" icon={ArrowLeft} onClick={() => navigate("/settings")} className="self-end">
        Back to Settings
      </Button>
    </Page>
  );
}

/** The tab of the settings. */
export const BackupTab = () => <Backup embedded />;
