export { PermissionsScreen as default } from '../src/permissions/PermissionsScreen'
