/** What has become of this PC's request to the support team. */
export type RecoveryRequestStatus =
  | { status: "none" }
  | {
      status: "waiting" | "approved" | "rejected" | "expired";
      /** What the shop's owner quotes to the support team. */
      requestNumber: string;
      machineId: string;
      /** ISO time from which the next request may be sent. */
      nextRequestAt: string;
      /** Why it was rejected, when the team says so. */
      reason?: string;
      /** A waiting request that has not reached the support service yet. */
      offline?: boolean;
    };

/** What a successful reset answers: the name to sign in with. */
export interface PasswordReset {
  ok: true;
  username: string;
}

/**
 * A lost administrator password: the recovery code and the support reset.
 * Arguments that can't be right reject with the JSON text of a list of {`path`}, which names the fields.
 */
export interface RecoveryMethods {
  adminRecovery: {
    /** Only for the signed-in administrator, like `create`. `createdAt` is an ISO time. */
    status(): Promise<{ hasCode: boolean; createdAt?: string }>;
    /** The plain code, shown once; the one before stops working. */
    create(): Promise<{ code: string }>;
    hasPendingSupport(): Promise<boolean>;
    /** On the server PC of several counters, the username of the shop's owner; the administrator of old can't sign in. */
    ownerUsername(): Promise<string | null>;
    supportStatus(): Promise<RecoveryRequestStatus>;
    requestSupport(input: object): Promise<void>;
    /** With the administrator's recovery code, or with a reset code from the support team. */
    reset(input: { code: string; password: string }): Promise<PasswordReset>;
    /** Without a code: by the approval of this PC's request. */
    applySupport(input: { password: string; code?: string }): Promise<PasswordReset>;
  };
}
