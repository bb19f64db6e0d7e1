import { BUSINESS_TYPES, type BusinessType, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { Refusal } from "../../../shared/refusal";
import { useStored } from "../store/useStored";
import { getSetting } from "./values";

export function getBusinessTypeId(): string | null {
  return getSetting("biz_type") || null;
}

const storedBusinessType = () => getBusinessType(getBusinessTypeId());

/** The shop's business type; garments until one is chosen. */
export function useBusinessType(): BusinessType {
  return useStored(storedBusinessType);
}

/** Products and option lists are made for one business type, so that it never changes again. */
export function checkBusinessType(id: string): void {
  if (!BUSINESS_TYPES.some((type) => type.id === id)) throw new Refusal("Choose a valid business type.");
  const stored = getBusinessTypeId();
  if (stored && stored !== id) throw new Refusal("Business type is locked after setup and cannot be changed.");
}
