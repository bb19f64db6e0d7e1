/*
 * Builds the two "Actions" menus of the inventory, one for the screen as a whole and one for a
 * single variant. Both give a fixed list of entries to `Menu` and wrap the button that opens it.
 * An entry either navigates to a route or, for transfer and damage, calls back to the parent,
 * which owns what happens next. Adding stock also carries `returnTo` in the router's state, so the
 * address stays free of it.
 */
import { ArrowLeftRight, ChevronDown, History, PackagePlus, PackageX, SlidersHorizontal } from "lucide-react";
import { useNavigate } from "react-router";
import { type CatalogueItem, itemTitle } from "../../catalogue";
import { Button, Menu } from "../../kit";

interface ScreenProps {
  /** The address that leads back to the inventory as it is. */
  returnTo: string;
  /**
   * Transfer and damage have no route here, so the parent must act on these two calls itself.
   */
  onTransfer(): void;
  onDamage(): void;
}

/** What can be done with the shop's stock. */
export function InventoryActionsMenu({ returnTo, onTransfer, onDamage }: ScreenProps) {
  const navigate = useNavigate();
  return (
    <Menu
      entries={[
        {
          label: "Add Stock",
          icon: PackagePlus,
          onSelect: () => navigate("/inventory/add-stock", { state: { returnTo } }),
        },
        {
          label: "Stock Adjustment",
          icon: SlidersHorizontal,
          apart: true,
          onSelect: () => navigate("/inventory/adjustment"),
        },
        { label: "Transfer Stock", icon: ArrowLeftRight, onSelect: onTransfer },
        { label: "Report Damage", icon: PackageX, onSelect: onDamage },
        { label: "Stock In Batches", icon: History, onSelect: () => navigate("/inventory/stock-history") },
      ]}
    >
      <Button variant="main">
        Actions
        <ChevronDown aria-hidden />
      </Button>
    </Menu>
  );
}

/** What can be done with the stock of one variant. */
export function ProductRowActions({ item, returnTo }: { item: CatalogueItem; returnTo: string }) {
  const { id, sku } = item;
  const navigate = useNavigate();
  return (
    <Menu
      entries={[
        {
          label: "Add Stock",
          icon: PackagePlus,
          onSelect: () => navigate(`/inventory/add-stock?productId=${id}`, { state: { returnTo } }),
        },
        {
          label: "Stock Adjustment",
          icon: SlidersHorizontal,
          apart: true,
          onSelect: () => navigate(`/inventory/adjustment?productId=${id}`),
        },
        {
          label: "Stock In Batches",
          icon: History,
          // The sku is free text inside a query, so it has to be encoded: "A&B" goes out as
          // "A%26B", where a bare ampersand would end the parameter after "A".
          onSelect: () => navigate(`/inventory/stock-history?sku=${encodeURIComponent(sku)}`),
        },
      ]}
    >
      <Button size="sm" aria-label={`Actions for ${itemTitle(item)}`}>
        Actions
        <ChevronDown aria-hidden />
      </Button>
    </Menu>
  );
}
