export { AssigneeChips } from './AssigneeChips'
export { AssigneePicker } from './AssigneePicker'
export {
  identityOf,
  presentUsers,
  type UserRosterEntry,
  userKind,
  usersKey,
  withFormerUsers,
  withMissing,
} from './roster'
