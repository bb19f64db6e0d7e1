/*
 * Lists the accounts of a single PC and opens the form and dialogs that change them; in a shared
 * shop it just points to where accounts are kept. One piece of state each holds the open form, the
 * user waiting to be edited, the one to be deleted and the one whose password is reset. The table
 * starts each of these, except adding, which has its own button. An edit asked for while there are
 * unsaved changes first passes through a question.
 */
import { UserPlus, Users } from "lucide-react";
import { useState } from "react";
import { Link } from "react-router";
import type { UserAccount } from "../../../shared/records/account";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import {
  Button,
  Card,
  ConfirmDeleteDialog,
  EmptyState,
  UnsavedChangesDialog,
  useAction,
  useGlobalDirty,
} from "../../kit";
import { deleteUser, useUsers } from "../useUsers";
import { ResetUserPasswordDialog } from "./ResetUserPasswordDialog";
import { UserForm } from "./UserForm";
import { UserTable } from "./UserTable";

/** The accounts of the shop's people, for the administrator. */
export function UserManagement() {
  // Two components and not one with a condition, so the hooks for local accounts run on a single
  // PC alone.
  return useAuth().isShared ? <SharedAccounts /> : <AccountsOfThisPc />;
}

/** In a shop with several counters, nobody signs in with an account of a single PC. */
function SharedAccounts() {
  return (
    <Card title="User Management">
      <EmptyState
        icon={Users}
        title="The shop server keeps the cashiers' accounts"
        note="Add and change them under “Shop users”, in the System settings of the server PC."
        action={
          <Link to="/settings?tab=system" className="btn">
            Open Shop users
          </Link>
        }
      />
    </Card>
  );
}

function AccountsOfThisPc() {
  const users = useUsers();
  // Null means closed, an empty object a new user, and one with a user an edit.
  const [form, openForm] = useState<{ user?: UserAccount } | null>(null);
  /** Who is to be edited once it is said what becomes of the form that is open. */
  const [next, askAbout] = useState<UserAccount | null>(null);
  const unsaved = useGlobalDirty();
  const [deleted, askToDelete] = useState<UserAccount | null>(null);
  // Keeps the id and not the record, so the dialog gets the user as listed now and closes if that
  // user leaves the list.
  const [resetId, resetPasswordOf] = useState<string | null>(null);
  const resetUser = users.find((user) => user.id === resetId);

  const deletion = useAction("The user could not be deleted.", showToast.error);
  const confirmDeletion = () =>
    deletion.run(async () => {
      // Deletion comes first: if it throws, the question stays open and no success is announced.
      if (deleted) await deleteUser(deleted.id);
      askToDelete(null);
      showToast.success("User deleted");
    });

  // Ends the question before opening the form. When the user chose to save, this runs only after
  // saveAll reports success; otherwise the old form stays. The form is keyed by user id, so the
  // next user gets fresh fields.
  const edit = (user: UserAccount | null) => {
    askAbout(null);
    if (user) openForm({ user });
  };
  return (
    <Card
      flush
      title="User Management"
      subtitle="Changes save automatically. New users can sign in right away."
      actions={
        !form && (
          <Button variant="main" icon={UserPlus} onClick={() => openForm({})}>
            Add User
          </Button>
        )
      }
    >
      {form && <UserForm key={form.user?.id ?? "new"} user={form.user} onClose={() => openForm(null)} />}
      <UserTable
        users={users}
        onEdit={unsaved.isDirty ? askAbout : edit}
        onResetPassword={(user) => resetPasswordOf(user.id)}
        onDelete={askToDelete}
      />
      <UnsavedChangesDialog
        open={next !== null}
        onSave={async () => (await unsaved.saveAll()) && edit(next)}
        onDiscard={() => edit(next)}
        onCancel={() => askAbout(null)}
      />
      <ConfirmDeleteDialog
        open={deleted !== null}
        itemType="User"
        itemName={deleted?.name}
        onConfirm={confirmDeletion}
        onCancel={() => askToDelete(null)}
      />
      {resetUser && <ResetUserPasswordDialog user={resetUser} onClose={() => resetPasswordOf(null)} />}
    </Card>
  );
}
