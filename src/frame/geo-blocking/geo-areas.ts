type Point = readonly [longitude: number, latitude: number];
type Ring = readonly Point[];

export interface GeoArea {
  features: readonly {
    geometry:
      | { type: 'Polygon'; coordinates: readonly Ring[] }
      | { type: 'MultiPolygon'; coordinates: readonly (readonly Ring[])[] };
  }[];
}

/**
 * The point must be inside every area in the list. To allow the app in several countries, combine the countries into a
 * single `MultiPolygon`.
 */
export function isAllowed(areas: readonly GeoArea[], point: Point): boolean {
  return areas.every(({ features }) =>
    features.every(({ geometry }) => {
      const polygons = geometry.type === 'MultiPolygon' ? geometry.coordinates : [geometry.coordinates];
      // A country with islands has several polygons. Holes in the polygons are ignored.
      return polygons.some(([outline = []]) => isInside(outline, point));
    }),
  );
}

/**
 * Whether the point is inside the outline. If it is, a ray from the point crosses the outline an odd number of times.
 */
function isInside(outline: Ring, [x, y]: Point): boolean {
  let inside = false;
  outline.forEach(([x1, y1], index) => {
    const [x2, y2] = outline.at(index - 1) ?? [x1, y1];
    if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
  });
  return inside;
}
