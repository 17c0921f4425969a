/**
 * The Spanish name, the English one, then kcal, carbohydrates, protein, fat and fibre of 100 g, and household measures
 * or, of generic foods, what replaces 100 g.
 */
export const FOODS = {
  specific: `
    Arroz blanco cocido = Boiled white rice = 130 28.2 2.7 0.3 0.4 = Taza | Cup 160, Cucharada | Tablespoon 20
    Piña = Pineapple = 50 13.1 0.5 0.1 1.4 = Rodaja | Slice 85
    Plátano = Banana = 89 22.8 1.1 0.3 2.6 = Unidad | Piece 120`,
  generic: `
    Fruta = Fruit = 52 12 0.7 0.2 2 = Manzana | Apple 100, Plátano | Banana 60, Sandía | Watermelon 170`,
  supplement: `
    Proteína de suero, vainilla = Whey protein, vanilla = 390 7 78 6 = Cacito | Scoop 30`,
}
