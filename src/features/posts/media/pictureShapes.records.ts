/** Width to height of the pictures seen so far: their box has its shape before they are there. */
export const pictureShapes = new Map<string, number>();
