/**
 * Entry point to the code of the app's own match animations. It is imported lazily, so that this code loads only when
 * an animation is shown.
 */
export { namesOfEvent } from './shared/event-names';
export { VisualizationsManager } from './shared/visualizations-manager';
