/*
 * Draws one of two bars, chosen by whether the path has an entry in WAYS_BACK. A designer gets
 * just a button back to its settings tab; other pages get the brand, the banner, the connection
 * and the notifications.
 */
import { ArrowLeft } from "lucide-react";
import { APP_VERSION } from "../../core/look/appRelease";
import { AppBrand, Button } from "../../kit";
import { AppTopBarBanner, BusinessTypeBadge } from "../notices";
import { NotificationBell } from "../notifications";
import { ConnectionStatus } from "./ConnectionStatus";

/** The designers take the whole window; their way back is the settings tab that they belong to. */
const WAYS_BACK = new Map([
  ["/barcode-designer", "/settings?tab=barcode"],
  ["/receipt-designer", "/settings?tab=invoice"],
]);

/**
 * Matches the exact path. MainLayout hides the sidebar by the same map, so a designer added there
 * gets both the full window and the way back.
 */
export const isDesigner = (path: string): boolean => WAYS_BACK.has(path);

interface Props {
  /** The path on show. */
  path: string;
  /**
   * Takes a query as well, as in "/settings?tab=barcode", which opens the tab.
   */
  onOpen(address: string): void;
}

export function TitleBar({ path, onOpen }: Props) {
  const wayBack = WAYS_BACK.get(path);
  return (
    <header className="flex h-10 flex-none items-center gap-2.5 border-b border-border bg-card px-3.5">
      {wayBack ? (
        <Button
          variant="quiet"
          size="sm"
          icon={ArrowLeft}
          title="Back to settings"
          aria-label="Back to settings"
          onClick={() => onOpen(wayBack)}
        >
          Back to Settings
        </Button>
      ) : (
        <>
          <AppBrand compact />
          <BusinessTypeBadge />
          <AppTopBarBanner />
          <div className="ml-auto flex items-center gap-2.5">
            <span title="App version" className="text-xs text-muted max-lg:hidden">
              v{APP_VERSION}
            </span>
            <ConnectionStatus />
            <NotificationBell onOpen={onOpen} />
          </div>
        </>
      )}
    </header>
  );
}
