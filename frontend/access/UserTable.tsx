/*
 * Lists the accounts in a table, the owner first and then the staff. `OwnerRow` and `UserRow` both
 * fill the same `Row`, so their cells line up; the owner's row has fixed texts where the others
 * have controls. Editing, resetting a password and deleting are handed up through callbacks,
 * whereas the status switch calls `setUserStatus` from here.
 */
import { KeyRound, Pencil, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { roleOf } from "../../shared/accounts";
import { isLegacyPasswordHash } from "../../shared/passwords";
import type { UserAccount } from "../../shared/records/account";
import { getSetupAdmin, getShopProfile } from "../core/settings";
import { showFailure } from "../core/showFailure";
import { Badge, classes, ds, IconButton, StatusSwitch } from "../frame/kit";
import { setUserStatus } from "./useUsers";

interface Props {
  users: readonly UserAccount[];
  onEdit(user: UserAccount): void;
  onResetPassword(user: UserAccount): void;
  onDelete(user: UserAccount): void;
}

/**
 * Title and width class of each column, in the order of the cells in `Row`, which must be changed
 * along with it. The length also sets the `colSpan` of the empty message. Name has no width, so
 * under `table-fixed` it takes what the other columns leave.
 */
const COLUMNS = [
  ["Name", ""],
  ["Username", "w-36"],
  ["Email", "w-44"],
  ["Role", "w-24"],
  ["Status", "w-36"],
  ["Actions", "w-30"],
];

/**
 * The callbacks are gathered in `actions` and spread onto each row, so a new one in `Props`
 * reaches `UserRow` without a change here. The empty message depends on `users` alone and can
 * therefore stand below the owner's row.
 */
export function UserTable({ users, ...actions }: Props) {
  return (
    <div className="overflow-x-auto">
      <table aria-label="Users" className="w-full min-w-200 table-fixed">
        <thead>
          <tr>
            {COLUMNS.map(([title, width]) => (
              <th key={title} scope="col" className={classes(ds.tableTh, width)}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <OwnerRow />
          {users.map((user) => (
            <UserRow key={user.id} user={user} {...actions} />
          ))}
          {users.length === 0 && (
            <tr>
              <td colSpan={COLUMNS.length} className={ds.tableEmpty}>
                No users yet. Click "Add User" to create one.
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </div>
  );
}

/** The owner's account changes only through its own password or the recovery code. */
function OwnerRow() {
  const admin = getSetupAdmin();
  // Without a setup admin the table simply starts with the staff.
  if (!admin) return null;
  return (
    <Row
      name={admin.name}
      username={admin.username}
      email={getShopProfile().adminEmail}
      role={<Badge tone="accent">Admin</Badge>}
      status="Active"
      actions={<span className="whitespace-nowrap text-muted">Owner account</span>}
    />
  );
}

interface UserRowProps extends Omit<Props, "users"> {
  user: UserAccount;
}

function UserRow({ user, onEdit, onResetPassword, onDelete }: UserRowProps) {
  const toggleStatus = () => {
    // "Active" becomes "Inactive", and any other status becomes "Active". Nothing awaits this
    // promise, so a rejection has to be caught here or it would go unhandled. The switch shows
    // `user.status`, and the row keeps no copy of it.
    setUserStatus(user.id, user.status === "Active" ? "Inactive" : "Active").catch((failure) =>
      showFailure(failure, "The user could not be updated."),
    );
  };
  return (
    <Row
      name={user.name}
      marks={<PasswordMarks user={user} />}
      username={user.username}
      email={user.email}
      role={<RoleBadge user={user} />}
      status={
        <div title={`Toggle status (currently ${user.status})`}>
          <StatusSwitch status={user.status} onToggle={toggleStatus} label={`Status of ${user.name}`} />
        </div>
      }
      actions={
        <div className="-ml-1.5 flex">
          <IconButton icon={Pencil} title="Edit" label={`Edit ${user.name}`} onClick={() => onEdit(user)} />
          <IconButton
            icon={KeyRound}
            title="Reset password"
            label={`Reset password for ${user.name}`}
            onClick={() => onResetPassword(user)}
          />
          <IconButton icon={Trash2} title="Delete" label={`Delete ${user.name}`} onClick={() => onDelete(user)} />
        </div>
      }
    />
  );
}

interface RowProps {
  name: string;
  /**
   * Badges below the name; the owner's row passes none.
   */
  marks?: ReactNode;
  username: string;
  /**
   * An empty address is shown as a dash.
   */
  email: string;
  role: ReactNode;
  status: ReactNode;
  actions: ReactNode;
}

function Row({ name, marks, username, email, role, status, actions }: RowProps) {
  // For cells of plain text, which are cut to one line and give the full text in their `title`.
  // The cells for role, status and actions go without `truncate`, whose hidden overflow could clip
  // the controls.
  const text = `${ds.tableTd} truncate`;
  return (
    <tr className={ds.tableTr}>
      <td className={classes(ds.tableTd, "py-1.5")}>
        <div className="truncate font-semibold" title={name}>
          {name}
        </div>
        {marks}
      </td>
      <td className={`${text} font-mono`} title={username}>
        {username}
      </td>
      <td className={text} title={email}>
        {email || "—"}
      </td>
      <td className={ds.tableTd}>{role}</td>
      <td className={ds.tableTd}>{status}</td>
      <td className={ds.tableTd}>{actions}</td>
    </tr>
  );
}

function RoleBadge({ user }: { user: UserAccount }) {
  // The colour follows the result of `roleOf`, while the badge prints `user.role` as it is stored.
  const role = roleOf(user);
  // Managers get a badge built from classes instead of the `Badge` component. Below, "cashier"
  // gives the tone "good", and whatever is left, such as a custom role, gives "neutral".
  if (role === "manager") return <span className="badge tone tone-violet tone-pastel">{user.role}</span>;
  return <Badge tone={role === "cashier" ? "good" : "neutral"}>{user.role}</Badge>;
}

/** What is wrong or unfinished about the password of an account. */
function PasswordMarks({ user }: { user: UserAccount }) {
  // The three checks are independent, so several marks can stand side by side: an account with a
  // legacy hash and `mustResetPassword` shows two. "No password" needs both `passwordHash` and
  // `password` to be empty.
  return (
    <div className="flex flex-wrap gap-1">
      {!user.passwordHash && !user.password && (
        <span title="This account has no password and cannot sign in. Use Reset password to set one.">
          <Badge tone="bad">No password</Badge>
        </span>
      )}
      {isLegacyPasswordHash(user.passwordHash) && (
        <span title="This account's password hasn't been re-secured since the old hashing scheme was replaced. Use Reset password to set a new one.">
          <Badge tone="warn">Weak password — needs reset</Badge>
        </span>
      )}
      {user.mustResetPassword && (
        <span title="This user signs in with a temporary password and must then choose their own.">
          <Badge tone="accent">Temporary password</Badge>
        </span>
      )}
    </div>
  );
}
