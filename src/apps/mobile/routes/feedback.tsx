export { FeedbackRoute as default, FeedbackScreen } from '../src/feedback/FeedbackScreen'
