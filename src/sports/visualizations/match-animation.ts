/** What the box needs of the app's own picture of a match. One door, so that all of it comes when it is shown. */
export { namesOfEvent } from './shared/event-names';
export { VisualizationsManager } from './shared/visualizations-manager';
