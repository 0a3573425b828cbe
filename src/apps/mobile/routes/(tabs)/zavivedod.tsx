export { ZavivEdodScreen as default } from '../../src/approvals/ApprovalsScreen'
