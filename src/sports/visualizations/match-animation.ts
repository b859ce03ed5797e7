/**
 * What the visualisation box needs of the app's own picture of a match. All that code has this one door, so that it
 * comes only when a picture is shown.
 */
export { namesOfEvent } from './shared/event-names';
export { VisualizationsManager } from './shared/visualizations-manager';
