export { companies } from './company'
export { invitations } from './invitations'
export { members } from './members'
export { roles } from './roles'
