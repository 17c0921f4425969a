export { openCompletedWorkout, openWorkout, openWorkoutRecording } from './openers'
/** Since when a workout is being recorded on this device; nothing when it is not. */
export { startOfRun } from './keptRun'
