export { AssigneeChips } from './AssigneeChips'
export { AssigneePicker } from './AssigneePicker'
export { DeviceQuestion } from './DeviceQuestion'
export { householdTexts, othersIn } from './othersIn'
export { withoutRestoredQuestion, withRestoredPeople, withRestoredQuestion } from './restoredPeople'
export {
  identityOf,
  othersThan,
  presentUsers,
  type UserRosterEntry,
  userKind,
  usersKey,
  withFormerUsers,
  withMissing,
} from './roster'
