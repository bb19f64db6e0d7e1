/** Where people work in a shop. */
export const DEPARTMENTS = ["Sales", "Operations", "Warehouse", "Accounts", "Management", "Security"] as const;
