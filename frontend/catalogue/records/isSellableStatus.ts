/** Goods without a status are sold as well. */
export function isSellableStatus(status: string | null | undefined): boolean {
  return status == null || status === "Active";
}
