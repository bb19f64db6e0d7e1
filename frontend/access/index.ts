/** What the frame mounts of the access screens. */

export { ChangePasswordDialog } from "./account/ChangePasswordDialog";
export { UserMenu } from "./account/UserMenu";
export { AdminRecoveryPrompt } from "./recovery/AdminRecoveryPrompt";
export { AuthProvider } from "./signIn/AuthProvider";
export { LoginScreen as Login } from "./signIn/LoginScreen";
