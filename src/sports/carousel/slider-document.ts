import type { Slide, SliderDocument } from '../../core/content/documents';

/** The carousel's slides in the operator's order, and the autoplay interval in ms if one is set. */
export function readSlider(document: SliderDocument): { slides: Slide[]; time?: number } {
  const slides: Slide[] = [];
  let time: number | undefined;
  for (const entry of Object.values(document)) {
    if (entry && typeof entry === 'object') slides.push(entry);
    else time = parseInt(String(entry), 10) || time;
  }
  return { slides, time };
}
