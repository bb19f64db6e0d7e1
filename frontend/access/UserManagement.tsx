/*
 * Shows the staff accounts and decides which form or dialog is open beside them. The table reports
 * which user was picked for an action, and three separate states here turn that into the edit
 * form, the delete question or the password reset.
 */
import { UserPlus } from "lucide-react";
import { useState } from "react";
import type { UserAccount } from "../../shared/records/account";
import { showFailure } from "../core/showFailure";
import { showToast } from "../core/showToast";
import { Button, ConfirmDeleteDialog, ds } from "../frame/kit";
import { ResetUserPasswordDialog } from "./ResetUserPasswordDialog";
import { UserForm } from "./UserForm";
import { UserTable } from "./UserTable";
import { deleteUser, useUsers } from "./useUsers";

/** The staff accounts of this shop, for the administrator. */
export function UserManagement() {
  const users = useUsers();
  // Null means closed, `{}` adds a user and `{ user }` edits that one. Picking another row while
  // the form is open changes its key, so it starts over with the new values.
  const [form, openForm] = useState<{ user?: UserAccount } | null>(null);
  const [deleted, askToDelete] = useState<UserAccount | null>(null);
  const [resetId, resetPasswordOf] = useState<string | null>(null);
  // Only the id is stored and then looked up in the current list. The dialog thus gets the latest
  // record, and goes away if the user is no longer listed.
  const resetUser = users.find((user) => user.id === resetId);

  const confirmDeletion = async () => {
    if (!deleted) return;
    try {
      await deleteUser(deleted.id);
      // Reached only when the deletion succeeded. A failure jumps past it, so the question stays
      // open for another try.
      askToDelete(null);
      showToast.success("User deleted");
    } catch (failure) {
      showFailure(failure, "The user could not be deleted.");
    }
  };

  return (
    <section className={ds.cardTableWrap}>
      <header className={ds.cardHeaderRow}>
        <div className="min-w-0 flex-1">
          <h2 className={ds.sectionTitle}>User Management</h2>
          <p className="text-sm text-muted">Changes save automatically. New users can sign in right away.</p>
        </div>
        {!form && (
          <Button variant="main" icon={UserPlus} onClick={() => openForm({})}>
            Add User
          </Button>
        )}
      </header>
      {form && <UserForm key={form.user?.id ?? "new"} user={form.user} onClose={() => openForm(null)} />}
      <UserTable
        users={users}
        onEdit={(user) => openForm({ user })}
        onResetPassword={(user) => resetPasswordOf(user.id)}
        onDelete={askToDelete}
      />
      <ConfirmDeleteDialog
        open={deleted !== null}
        itemType="User"
        itemName={deleted?.name}
        onConfirm={confirmDeletion}
        onCancel={() => askToDelete(null)}
      />
      {resetUser && <ResetUserPasswordDialog user={resetUser} onClose={() => resetPasswordOf(null)} />}
    </section>
  );
}
