/** What a job says of its progress once the import is the shop's, and can no longer be called off. */
export const COMMITTING = "Committing imported data";
