/**
 * All that the visualisation box uses of the app's own picture of a match. The box loads that code through this file
 * alone, and only when a picture is shown.
 */
export { namesOfEvent } from './shared/event-names';
export { VisualizationsManager } from './shared/visualizations-manager';
