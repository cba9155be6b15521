export { AssigneeChips } from './AssigneeChips'
export { AssigneePicker } from './AssigneePicker'
export { formerUsers, identityOf, presentUsers, type UserRosterEntry, userKind, withMissing } from './roster'
