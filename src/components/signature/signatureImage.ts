import type Svg from 'react-native-svg';

export interface SignatureDrawing {
  paths: string[];
  width: number;
  height: number;
  ink: string;
  paper: string;
}

/** The signature as a PNG image in a data URI. Phones take the image from the pad as it shows. */
export function drawSignature(pad: Svg, _drawing: SignatureDrawing): Promise<string> {
  return new Promise((resolve) => {
    pad.toDataURL((png) => resolve(`data:image/png;base64,${png}`));
  });
}
