export interface RecoveryRequestStatus {
  status: "none" | "pending" | "approved" | "rejected" | "error";
  message?: string;
  [detail: string]: unknown;
}

/** A lost administrator password: the recovery code and the support reset. */
export interface RecoveryMethods {
  adminRecovery: {
    status(): Promise<{ hasCode: boolean; createdAt?: string }>;
    /** The plain code, shown once. Only for the signed-in administrator. */
    create(): Promise<{ code: string }>;
    hasPendingSupport(): Promise<boolean>;
    supportStatus(): Promise<RecoveryRequestStatus>;
    requestSupport(input: object): Promise<void>;
    reset(input: { code: string; password: string }): Promise<{ ok: true; username: string }>;
    applySupport(input: { password: string; code?: string }): Promise<{ ok: true; username: string }>;
  };
}
