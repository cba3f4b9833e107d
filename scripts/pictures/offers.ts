import { PRINTS, purifier, type Skin } from './appliances.ts';
import { across, around, type Drawing, shadow } from './svg.ts';

/** Draws a purifier whose case has a pattern, next to a sample of the pattern and in front of a matching wall. */
const skin = (name: Skin, wall: string, floor: string): Drawing => ({
  width: 340,
  height: 200,
  content: `<path d="M0 0h340v200H0z" fill="${wall}"/><path d="M0 152h340v48H0z" fill="${floor}"/>
    <svg x="18" y="22" width="92" height="114" viewBox="0 0 300 380" preserveAspectRatio="xMidYMid slice">${PRINTS[name]}</svg>
    <rect x="18" y="22" width="92" height="114" fill="none" stroke="#fff" stroke-width="5"/>
    ${shadow(232, 183, 132, 0.3)}<g transform="translate(170 12) scale(.41 .355)">${purifier(name)}</g>`,
});

export const skins: Record<string, Drawing> = {
  wave_skin: skin('wave', '#cfe6f5', '#a9cfe6'),
  leaf_skin: skin('leaf', '#dcebcf', '#bcd6aa'),
  pet_skin: skin('pet', '#fbe3cb', '#eac6a3'),
};

/** The reward of the loyalty programme: an air purifier, wrapped as a present. */
export const present: Drawing = {
  width: 240,
  height: 240,
  content: `<defs>${around('stage', 0.5, 0.5, 0.5, [0, '#fff6cf'], [0.7, '#ffe98a'], [1, '#ffdf57'])}${across('band', [0, '#a81638'], [0.35, '#ef476f'], [1, '#93112f'])}</defs>
    <circle cx="120" cy="116" r="108" fill="url(#stage)"/>
    <g fill="#fff"><circle cx="38" cy="70" r="5"/><circle cx="206" cy="86" r="6"/><circle cx="196" cy="40" r="4"/><circle cx="52" cy="150" r="4"/></g>
    ${shadow(120, 214, 140)}<g transform="translate(66 46) scale(.36 .34)">${purifier()}</g>
    <path d="M66 124q54 18 108 0v16q-54 18-108 0z" fill="url(#band)"/>
    <g fill="#ef476f" stroke="#a81638" stroke-width="2" stroke-linejoin="round"><path d="M118 138C92 112 74 122 78 138s22 18 40 2zM122 138c26-26 44-16 40 0s-22 18-40 2zM116 144l-16 34 13-5 8 10 4-38zM124 144l16 34-13-5-8 10-4-38z"/><circle cx="120" cy="140" r="9"/></g>`,
};
