/** What the frame mounts of the access screens. */
export { AdminRecoveryPrompt } from "./AdminRecoveryPrompt";
export { AuthProvider } from "./AuthProvider";
export { ChangePasswordDialog } from "./ChangePasswordDialog";
export { LoginScreen as Login } from "./LoginScreen";
export { UserMenu } from "./UserMenu";
