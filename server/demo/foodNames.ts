/** Household measures, by the letter that stands before the grams in the lists below: "T160" is a cup of 160 g. */
export const MEASURES = {
  U: 'Unidad|Piece',
  T: 'Taza|Cup',
  C: 'Cucharada|Tablespoon',
  K: 'Cucharadita|Teaspoon',
  R: 'Rebanada|Slice',
  N: 'Loncha|Thin slice',
  P: 'Puñado|Handful',
  L: 'Lata|Can',
  V: 'Vaso|Glass',
  F: 'Filete|Fillet',
  S: 'Cacito|Scoop',
}

/**
 * Each line has the Spanish and the English name, then the values for 100 g (kcal, carbohydrates, protein, fat and, if
 * known, fibre), then household measures with their grams.
 */
export const SPECIFIC = `
Arroz blanco cocido|Boiled white rice|130 28.2 2.7 0.3 0.4|T160 C20
Arroz blanco crudo|Raw white rice|354 78 6.7 0.9 1.4|C25 T185
Arroz integral cocido|Boiled brown rice|123 25.6 2.7 1 1.6|T190 C20
Arroz integral crudo|Raw brown rice|362 76 7.5 2.7 3.4|C25 T185
Arroz basmati crudo|Raw basmati rice|349 77.8 8.1 0.6 1|C25
Arroz salvaje cocido|Boiled wild rice|101 21.3 4 0.3 1.8|T165
Avena en copos|Rolled oats|372 58.7 13.5 7 10|C12 T80
Salvado de avena|Oat bran|246 49 17.3 7 15.4|C8
Salvado de trigo|Wheat bran|216 21.7 15.6 4.3 42.8|C5
Trigo sarraceno cocido|Boiled buckwheat|92 19.9 3.4 0.6 2.7|T168
Quinoa cocida|Boiled quinoa|120 21.3 4.4 1.9 2.8|T185 C18
Quinoa cruda|Raw quinoa|368 64.2 14.1 6.1 7|C15
Cuscús cocido|Cooked couscous|112 23.2 3.8 0.2 1.4|T157
Bulgur cocido|Boiled bulgur|83 18.6 3.1 0.2 4.5|T182
Mijo cocido|Boiled millet|119 23.7 3.5 1 1.3|T174
Cebada perlada cocida|Boiled pearl barley|123 28.2 2.3 0.4 3.8|T157
Pasta cocida|Boiled pasta|158 30.9 5.8 0.9 1.8|T140
Pasta cruda|Dry pasta|359 72 12.5 1.6 3|P60
Pasta integral cocida|Boiled wholemeal pasta|149 30 6 1.7 3.9|T140
Pasta integral cruda|Dry wholemeal pasta|348 64 14 2.5 9|P60
Pasta de lentejas cruda|Dry lentil pasta|335 49 26 2 10|P60
Fideos de arroz cocidos|Boiled rice noodles|108 24 1.8 0.2 1|T176
Gnocchi de patata|Potato gnocchi|164 34 3.8 0.8 2|T150
Harina de trigo|Wheat flour|348 72 10 1.2 3|C10 T125
Harina integral de trigo|Wholemeal wheat flour|340 61 13 2.4 10.5|C10
Harina de garbanzo|Chickpea flour|371 54 21 6.5 10.8|C10
Maicena|Cornflour|364 87 0.4 0.5 0.9|C10
Pan blanco|White bread|261 51.5 8.5 1.3 3.5|R30 U60
Pan integral|Wholemeal bread|239 41 9.5 2.9 7|R35
Pan de molde blanco|White sandwich bread|266 48 8.3 3.8 3|R25
Pan de molde integral|Wholemeal sandwich bread|251 41 10.4 4 6.4|R28
Pan de centeno|Rye bread|224 43 6.5 1.3 7.2|R40
Pan de pita|Pita bread|271 55 9 1.2 2.4|U60
Pan tostado integral|Wholemeal toast|388 67 13 6 8|U9
Tortilla de trigo|Wheat tortilla|306 50 8 7.5 3|U40
Tortilla de maíz|Corn tortilla|218 44.6 5.7 2.9 6.3|U25
Tortitas de arroz|Rice cakes|387 81 8.2 2.8 4.2|U8
Tortitas de maíz|Corn cakes|383 82 8 1.6 3|U7
Copos de maíz|Corn flakes|378 84 7.5 0.9 3|T30
Muesli sin azúcar|Unsweetened muesli|366 60 11 7.8 8.5|C15
Granola|Granola|471 58 11 21 7|C15
Palomitas sin aceite|Air-popped popcorn|387 78 13 4.5 14.5|T8
Patata cocida|Boiled potato|86 20 1.7 0.1 1.8|U150
Patata cruda|Raw potato|77 17.5 2 0.1 2.2|U170
Patata asada|Baked potato|93 21.2 2.5 0.1 2.2|U170
Puré de patata|Mashed potato|113 16 1.9 4.2 1.5|T210
Batata cocida|Boiled sweet potato|76 17.7 1.4 0.1 2.5|U150
Batata asada|Baked sweet potato|90 20.7 2 0.2 3.3|U150
Yuca cocida|Boiled cassava|157 37 1.3 0.3 1.8|T160
Maíz dulce en conserva|Tinned sweetcorn|86 16 2.9 1.3 2.4|C20 L140
Garbanzos cocidos|Boiled chickpeas|139 19 7.5 2.6 6.4|T164 C20
Garbanzos crudos|Dried chickpeas|364 49 20.5 5.5 15|P50
Lentejas cocidas|Boiled lentils|116 16.5 9 0.4 7.9|T198 C20
Lentejas crudas|Dried lentils|336 48.8 24.8 1.8 11.2|P50
Lentejas rojas cocidas|Boiled red lentils|100 17.5 7.6 0.4 1.9|T198
Alubias blancas cocidas|Boiled white beans|110 15 7.3 0.5 6.3|T180
Alubias negras cocidas|Boiled black beans|132 23.7 8.9 0.5 8.7|T172
Alubias rojas cocidas|Boiled kidney beans|127 22.8 8.7 0.5 6.4|T177
Judías pintas cocidas|Boiled pinto beans|143 26 9 0.7 9|T171
Habas tiernas|Broad beans|72 11.7 5.6 0.6 4.2|T110
Guisantes congelados|Frozen peas|77 11 5.2 0.6 5|T134
Edamame|Edamame|122 8.9 11.9 5.2 5.2|T155
Soja texturizada|Textured soya|329 19 50 3 17|P30
Tofu firme|Firm tofu|125 2 13.5 7.3 1.2|U125
Tofu sedoso|Silken tofu|55 2.4 4.8 2.7 0.2|U300
Tempeh|Tempeh|192 7.6 20.3 10.8 5|U100
Seitán|Seitan|140 7 25 1.2 0.6|F80
Hummus|Hummus|237 12 7.4 17.8 5.4|C25
Acelga|Chard|19 3.7 1.8 0.2 1.6|T36
Ajo|Garlic|149 33 6.4 0.5 2.1|U4
Alcachofa|Artichoke|47 10.5 3.3 0.2 5.4|U120
Apio|Celery|14 3 0.7 0.2 1.6|U40
Berenjena|Aubergine|25 5.9 1 0.2 3|U250
Berros|Watercress|11 1.3 2.3 0.1 0.5|P30
Brócoli|Broccoli|34 6.6 2.8 0.4 2.6|T90
Calabacín|Courgette|17 3.1 1.2 0.3 1|U200
Calabaza|Pumpkin|26 6.5 1 0.1 0.5|T116
Canónigos|Lamb’s lettuce|21 3.6 2 0.4 1.5|P25
Cebolla|Onion|40 9.3 1.1 0.1 1.7|U110
Champiñones|Mushrooms|22 3.3 3.1 0.3 1|T70 U18
Col lombarda|Red cabbage|31 7.4 1.4 0.2 2.1|T89
Coles de Bruselas|Brussels sprouts|43 9 3.4 0.3 3.8|T88
Coliflor|Cauliflower|25 5 1.9 0.3 2|T107
Endivia|Chicory|17 4 0.9 0.1 3.1|U60
Escarola|Endive|17 3.4 1.3 0.2 3.1|P25
Espárragos blancos en conserva|Tinned white asparagus|19 2.5 1.9 0.3 1.6|U15
Espárragos verdes|Green asparagus|20 3.9 2.2 0.1 2.1|U18
Espinacas|Spinach|23 3.6 2.9 0.4 2.2|P30 T30
Hinojo|Fennel|31 7.3 1.2 0.2 3.1|U230
Judías verdes|Green beans|31 7 1.8 0.2 2.7|T100
Kale|Kale|35 4.4 2.9 1.5 4.1|P20
Lechuga|Lettuce|15 2.9 1.4 0.2 1.3|P30
Nabo|Turnip|28 6.4 0.9 0.1 1.8|U120
Pepino|Cucumber|15 3.6 0.7 0.1 0.5|U200
Pimiento rojo|Red pepper|31 6 1 0.3 2.1|U160
Pimiento verde|Green pepper|20 4.6 0.9 0.2 1.7|U150
Pimientos asados en conserva|Tinned roasted peppers|29 5 1.1 0.3 1.5|U40
Puerro|Leek|61 14 1.5 0.3 1.8|U90
Rábanos|Radishes|16 3.4 0.7 0.1 1.6|U10
Remolacha cocida|Boiled beetroot|44 10 1.7 0.2 2|U80
Repollo|Cabbage|25 5.8 1.3 0.1 2.5|T89
Rúcula|Rocket|25 3.7 2.6 0.7 1.6|P15
Setas|Oyster mushrooms|33 6.1 3.3 0.4 2.3|T86
Tomate|Tomato|18 3.9 0.9 0.2 1.2|U125
Tomate cherry|Cherry tomato|18 3.9 0.9 0.2 1.2|U15
Tomate triturado|Chopped tomatoes|24 4 1.2 0.2 1.5|L400
Tomate seco|Sun-dried tomato|258 56 14 3 12|U5
Zanahoria|Carrot|41 9.6 0.9 0.2 2.8|U75
Aguacate|Avocado|160 8.5 2 14.7 6.7|U150
Albaricoque|Apricot|48 11.1 1.4 0.4 2|U35
Arándanos|Blueberries|57 14.5 0.7 0.3 2.4|T148
Caqui|Persimmon|70 18.6 0.6 0.2 3.6|U170
Cerezas|Cherries|63 16 1.1 0.2 2.1|U8
Chirimoya|Custard apple|75 17.7 1.6 0.7 3|U250
Ciruela|Plum|46 11.4 0.7 0.3 1.4|U65
Ciruelas pasas|Prunes|240 63.9 2.2 0.4 7.1|U9
Coco fresco|Fresh coconut|354 15.2 3.3 33.5 9|U45
Dátiles|Dates|277 75 1.8 0.2 6.7|U15
Frambuesas|Raspberries|52 11.9 1.2 0.7 6.5|T123
Fresas|Strawberries|32 7.7 0.7 0.3 2|U15 T150
Granada|Pomegranate|83 18.7 1.7 1.2 4|U200
Higos|Figs|74 19.2 0.8 0.3 2.9|U50
Higos secos|Dried figs|249 63.9 3.3 0.9 9.8|U10
Kiwi|Kiwi|61 14.7 1.1 0.5 3|U75
Limón|Lemon|29 9.3 1.1 0.3 2.8|U100
Mandarina|Mandarin|53 13.3 0.8 0.3 1.8|U80
Mango|Mango|60 15 0.8 0.4 1.6|U200
Manzana|Apple|52 13.8 0.3 0.2 2.4|U180
Melocotón|Peach|39 9.5 0.9 0.3 1.5|U150
Melón|Melon|34 8.2 0.8 0.2 0.9|R150
Membrillo|Quince paste|233 57 0.4 0.1 2.2|R30
Moras|Blackberries|43 9.6 1.4 0.5 5.3|T144
Naranja|Orange|47 11.8 0.9 0.1 2.4|U180
Nectarina|Nectarine|44 10.6 1.1 0.3 1.7|U140
Níspero|Loquat|47 12.1 0.4 0.2 1.7|U30
Orejones de albaricoque|Dried apricots|241 62.6 3.4 0.5 7.3|U8
Papaya|Papaya|43 10.8 0.5 0.3 1.7|R140
Pasas|Raisins|299 79 3.1 0.5 3.7|C10
Pera|Pear|57 15.2 0.4 0.1 3.1|U170
Piña|Pineapple|50 13.1 0.5 0.1 1.4|R85
Piña en su jugo|Pineapple in juice|60 15.7 0.4 0.1 0.8|R40
Plátano|Banana|89 22.8 1.1 0.3 2.6|U120
Pomelo|Grapefruit|42 10.7 0.8 0.1 1.6|U240
Sandía|Watermelon|30 7.6 0.6 0.2 0.4|R200
Uvas|Grapes|69 18.1 0.7 0.2 0.9|U5
Pechuga de pollo cruda|Raw chicken breast|112 0 23.1 2.2|F150
Pechuga de pollo a la plancha|Grilled chicken breast|151 0 30.5 3.2|F120
Muslo de pollo sin piel|Skinless chicken thigh|121 0 19.7 4.1|U110
Pollo asado con piel|Roast chicken with skin|223 0 24 14|F120
Pechuga de pavo cruda|Raw turkey breast|107 0 24.1 1|F150
Fiambre de pavo|Sliced turkey|92 2 17.5 1.5|N20
Conejo|Rabbit|133 0 22 4.8|F120
Ternera magra|Lean beef|131 0 21.5 4.8|F150
Solomillo de ternera|Beef tenderloin|142 0 21 6.3|F150
Carne picada de ternera|Minced beef|198 0 19.5 13.2|P100
Hamburguesa de ternera|Beef burger|215 1 18 15.5|U120
Redondo de ternera asado|Roast beef|166 0 28 5.8|N30
Lomo de cerdo fresco|Fresh pork loin|143 0 21.5 6.2|F110
Solomillo de cerdo|Pork tenderloin|112 0 21.4 2.9|F110
Costillas de cerdo|Pork ribs|277 0 17 23|U60
Cordero, pierna|Leg of lamb|192 0 18.6 12.9|F130
Jamón serrano|Serrano ham|241 0.5 31 13|N15
Jamón ibérico|Iberian ham|312 0.2 32 20|N12
Jamón cocido extra|Cooked ham|103 1 19 2.6|N25
Lomo embuchado|Cured pork loin|210 1 38 6|N6
Chorizo|Chorizo|425 2 24 36|R10
Salchichón|Salami|438 2 26 36|R8
Fuet|Fuet sausage|462 3 28 38|R6
Salchichas de pollo|Chicken sausages|161 3 13 11|U45
Beicon|Bacon|337 0.5 15 31|N15
Morcilla|Black pudding|379 14 12 30 1|R25
Hígado de ternera|Beef liver|135 3.9 20.4 3.6|F120
Huevo|Egg|143 0.7 12.6 9.5|U55
Huevo cocido|Boiled egg|155 1.1 12.6 10.6|U50
Clara de huevo|Egg white|49 0.7 10.9 0.2|U33 V200
Yema de huevo|Egg yolk|322 3.6 15.9 26.5|U17
Tortilla francesa|Plain omelette|154 0.6 10.6 11.7|U110
Tortilla de patata|Spanish omelette|190 12 6.5 13 1.3|R120
Atún al natural|Tuna in water|108 0 25 0.8|L56
Atún en aceite escurrido|Tuna in oil, drained|198 0 27 10|L52
Atún fresco|Fresh tuna|144 0 23.3 4.9|F150
Bacalao fresco|Fresh cod|82 0 17.8 0.7|F150
Bacalao desalado|Desalted cod|87 0 19.5 0.5|F130
Boquerones|Fresh anchovies|131 0 20.4 4.8|U12
Anchoas en aceite|Anchovies in oil|210 0 28.9 9.7|U4
Caballa|Mackerel|205 0 18.6 13.9|F130
Caballa en conserva|Tinned mackerel|190 0 23 11|L85
Dorada|Gilthead bream|101 0 19.5 2.5|F150
Emperador|Swordfish|144 0 19.7 6.7|F150
Gallo|Megrim|80 0 17 1|F120
Lenguado|Sole|83 0 17.5 1.3|F120
Lubina|Sea bass|97 0 18.4 2|F150
Merluza|Hake|77 0 16.5 1.2|F140
Merluza congelada|Frozen hake|72 0 15.6 0.9|F100
Mero|Grouper|92 0 19.4 1|F150
Panga|Pangasius|74 0 15 1.6|F120
Rape|Monkfish|76 0 14.5 1.5|F140
Rodaballo|Turbot|95 0 16 3|F150
Salmón|Salmon|208 0 20.4 13.4|F130
Salmón ahumado|Smoked salmon|172 0.5 22.5 9|N20
Salmonete|Red mullet|117 0 19 4.5|U80
Sardinas|Sardines|158 0 19.8 8.6|U30
Sardinas en aceite|Sardines in oil|208 0 24.6 11.5|L85
Trucha|Trout|119 0 20.5 3.5|F140
Almejas|Clams|74 2.6 12.8 1|U8
Calamar|Squid|92 3.1 15.6 1.4|T130
Gambas|Prawns|85 0.9 18 1|U10
Langostinos cocidos|Boiled king prawns|99 0.2 24 0.3|U15
Mejillones|Mussels|86 3.7 11.9 2.2|U10
Mejillones en escabeche|Pickled mussels|170 5 15 10|L70
Pulpo cocido|Boiled octopus|164 4.4 29.8 2.1|T120
Sepia|Cuttlefish|79 0.8 16.2 0.7|F150
Surimi|Crab sticks|99 11 8 2.5|U16
Leche entera|Whole milk|63 4.7 3.1 3.6|V200
Leche semidesnatada|Semi-skimmed milk|46 4.7 3.2 1.6|V200
Leche desnatada|Skimmed milk|34 4.8 3.3 0.2|V200
Leche sin lactosa desnatada|Lactose-free skimmed milk|35 4.8 3.4 0.3|V200
Bebida de avena|Oat drink|46 7 1 1.4 0.8|V200
Bebida de almendra sin azúcar|Unsweetened almond drink|15 0.3 0.5 1.2 0.3|V200
Bebida de soja|Soya drink|39 1.9 3.3 1.9 0.6|V200
Bebida de arroz|Rice drink|54 11 0.2 1 0.2|V200
Bebida de coco|Coconut drink|20 2.7 0.2 0.9|V200
Kéfir|Kefir|55 4 3.4 2.8|V200
Yogur natural|Natural yoghurt|61 4.7 3.5 3.3|U125
Yogur natural desnatado|Fat-free natural yoghurt|42 5.5 4.5 0.2|U125
Yogur griego|Greek yoghurt|121 4 4.5 9.8|U125
Yogur proteico natural|High-protein yoghurt|58 4 10 0.2|U150
Yogur de soja natural|Natural soya yoghurt|50 2.1 4 2.3 1|U125
Skyr natural|Natural skyr|62 4 11 0.2|U150
Cuajada|Junket|84 6.5 4.6 4.4|U125
Natillas de vainilla|Vanilla custard|115 18 3.4 3.2|U125
Queso fresco batido desnatado|Fat-free quark|46 3.5 8 0.1|C30 T250
Queso fresco de Burgos|Burgos fresh cheese|174 3 12 12.5|U63
Queso fresco 0 %|Fat-free fresh cheese|68 4.5 12 0.2|U63
Requesón|Ricotta|136 3.5 11 9|C30
Cottage|Cottage cheese|98 3.4 11.1 4.3|C30 U200
Mozzarella fresca|Fresh mozzarella|253 1 18 20|U125
Mozzarella light|Light mozzarella|163 1.5 20 8.5|U125
Queso manchego semicurado|Semi-cured Manchego|401 0.5 25 33|R20
Queso curado de oveja|Cured sheep’s cheese|430 0.5 26 36|R20
Queso de cabra|Goat’s cheese|300 1 19 24.5|R15
Queso feta|Feta|264 4 14 21.3|C20
Queso gouda|Gouda|356 2.2 25 27.4|N20
Queso emmental|Emmental|380 0.5 28 29.5|N20
Queso parmesano|Parmesan|402 3.2 35.8 28|C8
Queso azul|Blue cheese|353 2.3 21.4 28.7|C15
Queso havarti light|Light havarti|270 1 28 17|N20
Queso crema|Cream cheese|254 4 5.5 24|C20
Queso crema light|Light cream cheese|158 5 7.8 12|C20
Mantequilla|Butter|745 0.6 0.6 82|K5
Nata para cocinar|Cooking cream|185 4 2.8 18|C15
Aceite de oliva virgen extra|Extra virgin olive oil|884 0 0 100|C10 K5
Aceite de girasol|Sunflower oil|884 0 0 100|C10
Aceite de coco|Coconut oil|892 0 0 99|C13
Aceitunas verdes|Green olives|145 3.8 1 15.3 3.3|U4
Aceitunas negras|Black olives|116 6 0.8 10.9 1.6|U4
Almendras|Almonds|579 9 21.2 49.9 12.5|P25 U1.2
Anacardos|Cashews|553 27 18.2 43.9 3.3|P25
Avellanas|Hazelnuts|628 7 15 60.8 9.7|P25
Cacahuetes tostados|Roasted peanuts|585 13 23.7 49.7 8|P25
Nueces|Walnuts|654 7 15.2 65.2 6.7|P25 U5
Nueces de macadamia|Macadamia nuts|718 5 7.9 75.8 8.6|P25
Nueces de Brasil|Brazil nuts|659 4.2 14.3 67.1 7.5|U5
Piñones|Pine nuts|673 9.4 13.7 68.4 3.7|C9
Pistachos|Pistachios|560 17 20.2 45.3 10.6|P25
Castañas asadas|Roast chestnuts|245 53 3.2 2.2 5.1|U9
Pipas de girasol|Sunflower seeds|584 11 20.8 51.5 8.6|C9
Pipas de calabaza|Pumpkin seeds|559 4.7 30.2 49 6|C9
Semillas de chía|Chia seeds|486 7.7 16.5 30.7 34.4|C10
Semillas de lino|Flaxseed|534 1.6 18.3 42.2 27.3|C10
Semillas de sésamo|Sesame seeds|573 11.6 17.7 49.7 11.8|C9
Crema de cacahuete|Peanut butter|598 15 25 50 7|C16
Crema de almendra|Almond butter|614 8.5 21 55.5 10.3|C16
Tahini|Tahini|595 12 17 53.8 9.3|C15
Guacamole|Guacamole|157 5 1.9 14 5|C25
Mayonesa|Mayonnaise|718 1.5 1 79|C15
Mayonesa ligera|Light mayonnaise|275 8 0.7 26|C15
Kétchup|Ketchup|102 24 1.2 0.1 0.8|C17
Mostaza|Mustard|66 5.8 4.4 3.3 3.3|K5
Salsa de soja|Soy sauce|60 5.6 10.5 0.1|C15
Tomate frito|Fried tomato sauce|78 9 1.3 3.8 1.5|C20
Pesto|Pesto|450 6 5 45 2|C15
Vinagre de manzana|Cider vinegar|21 0.9 0 0|C15
Miel|Honey|304 82.4 0.3 0|K7 C21
Azúcar blanco|White sugar|400 100 0 0|K5
Azúcar moreno|Brown sugar|380 98 0.1 0|K5
Sirope de agave|Agave syrup|310 76 0.1 0.4|C20
Mermelada de fresa|Strawberry jam|250 60 0.4 0.1 1|C20
Mermelada sin azúcar|Sugar-free jam|120 28 0.5 0.2 2.5|C20
Cacao puro en polvo|Cocoa powder|355 14 22 21 33|C7
Chocolate negro 70 %|Dark chocolate 70%|579 36 8 42 11|U10
Chocolate negro 85 %|Dark chocolate 85%|602 22 10 50 13|U10
Chocolate con leche|Milk chocolate|535 59 7.6 29.7 3.4|U10
Galletas maría|Marie biscuits|440 74 7.2 12 2.5|U6
Galletas integrales|Wholemeal biscuits|452 63 8 17 7|U9
Cruasán|Croissant|406 45.8 8.2 21 2.6|U57
Magdalena|Muffin|420 49 5.5 22 1|U30
Bizcocho casero|Homemade sponge cake|365 50 6.5 15 1|R50
Helado de vainilla|Vanilla ice cream|207 23.6 3.5 11|U60
Gazpacho|Gazpacho|44 3.5 0.8 2.8 1|V200
Salmorejo|Salmorejo|105 8 1.8 7.2 1|T200
Crema de calabaza|Pumpkin soup|42 5.5 1 1.7 1.2|T240
Caldo de verduras|Vegetable stock|6 0.9 0.3 0.1|T240
Caldo de pollo|Chicken stock|9 0.4 1 0.4|T240
Lasaña de carne|Meat lasagne|150 13 8 7.2 1.2|U350
Pizza margarita|Pizza margherita|244 31 10 8.6 2|R100
Croquetas de jamón|Ham croquettes|224 20 7 13 1|U30
Empanada de atún|Tuna pie|270 28 9 13.5 1.8|R120
Sushi variado|Mixed sushi|143 25 6 2 0.8|U25
Zumo de naranja natural|Fresh orange juice|45 10.4 0.7 0.2 0.2|V200
Zumo de manzana|Apple juice|46 11.3 0.1 0.1 0.2|V200
Refresco de cola|Cola|42 10.6 0 0|L330
Cerveza|Beer|43 3.6 0.5 0|L330
Cerveza sin alcohol|Alcohol-free beer|22 4.9 0.3 0|L330
Vino tinto|Red wine|85 2.6 0.1 0|V120
Café solo|Black coffee|2 0 0.1 0|T50
Té verde|Green tea|1 0 0 0|T240
Aceite de lino|Flaxseed oil|884 0 0 100|C10
Cecina|Cured beef|239 1 39 9|N10
Roquefort|Roquefort|369 2 21.5 30.6|C15
Pasta de dátil|Date paste|280 70 2.2 0.3 7|C20
Chucrut|Sauerkraut|19 4.3 0.9 0.1 2.9|T140
Kimchi|Kimchi|23 2.4 1.7 0.5 1.6|T150
Pepinillos en vinagre|Gherkins|14 2.3 0.5 0.3 1.2|U15
Alga nori|Nori seaweed|306 20 41 3.9 32|U3
Miso|Miso|198 25 12.8 6 5.4|C17
Leche de coco para cocinar|Coconut milk|197 2.8 2 21.3|C15 L400
Proteína de soja en filetes|Soya steaks|335 21 49 2.5 16|F20
Hamburguesa vegetal|Plant-based burger|210 9 17 11.5 4|U100
Falafel|Falafel|333 31.8 13.3 17.8 5|U17
`

/** Each line has names and values as in `SPECIFIC`, then equivalent foods with their grams. */
export const GENERIC = `
Fruta fresca|Fresh fruit|55 13 0.7 0.3 2.2|Manzana~Apple 105, Plátano~Banana 62, Sandía~Watermelon 180, Kiwi~Kiwi 90
Fruta seca|Dried fruit|270 66 2.6 0.5 6|Dátiles~Dates 97, Pasas~Raisins 90, Orejones~Dried apricots 112
Verdura para ensalada|Salad vegetables|18 3.3 1.2 0.2 1.5|Lechuga~Lettuce 120, Tomate~Tomato 100, Pepino~Cucumber 120
Verdura cocida|Cooked vegetables|32 6 2.2 0.3 2.8|Brócoli~Broccoli 94, Judías verdes~Green beans 103, Calabacín~Courgette 188
Verdura de hoja|Leafy greens|22 3.5 2.4 0.4 2|Espinacas~Spinach 96, Acelga~Chard 115, Kale~Kale 63
Tubérculo cocido|Boiled tubers|86 20 1.7 0.1 2|Patata~Potato 100, Batata~Sweet potato 113, Yuca~Cassava 55
Cereal cocido|Boiled grains|130 27 3.5 0.8 1.5|Arroz~Rice 100, Quinoa~Quinoa 108, Cuscús~Couscous 116
Cereal crudo|Raw grains|355 74 9 1.8 3.5|Arroz~Rice 100, Pasta~Pasta 99, Quinoa~Quinoa 96
Cereales de desayuno|Breakfast cereals|372 66 11 5 8|Avena~Oats 100, Muesli~Muesli 102, Copos de maíz~Corn flakes 98
Pan|Bread|250 47 9 2 4.5|Pan blanco~White bread 96, Pan integral~Wholemeal bread 105, Tortitas de arroz~Rice cakes 65
Legumbre cocida|Boiled pulses|122 18 8.3 1 7|Lentejas~Lentils 105, Garbanzos~Chickpeas 88, Alubias~Beans 111
Legumbre cruda|Dried pulses|345 48 22 3 14|Lentejas~Lentils 103, Garbanzos~Chickpeas 95
Carne blanca|White meat|112 0 22.8 2.3|Pechuga de pollo~Chicken breast 100, Pavo~Turkey 105, Conejo~Rabbit 84
Carne roja magra|Lean red meat|135 0 21.4 5.4|Ternera~Beef 103, Solomillo de cerdo~Pork tenderloin 120
Pescado blanco|White fish|82 0 17.5 1.2|Merluza~Hake 106, Bacalao~Cod 100, Lubina~Sea bass 85
Pescado azul|Oily fish|185 0 20 11.5|Salmón~Salmon 89, Sardinas~Sardines 117, Caballa~Mackerel 90
Marisco|Seafood|86 2 16 1.4|Gambas~Prawns 101, Mejillones~Mussels 100, Calamar~Squid 93
Pescado en conserva|Tinned fish|150 0 25 5.5|Atún al natural~Tuna in water 139, Sardinas~Sardines 72
Huevos|Eggs|143 0.7 12.6 9.5|Huevo cocido~Boiled egg 92, Clara~Egg white 290
Embutido magro|Lean cold meats|105 1.5 18.5 2.5|Jamón cocido~Cooked ham 102, Pavo~Turkey 114
Lácteo desnatado|Fat-free dairy|45 5 5 0.2|Leche~Milk 132, Yogur~Yoghurt 107, Queso batido~Quark 98
Lácteo entero|Full-fat dairy|62 4.7 3.3 3.5|Leche~Milk 98, Yogur~Yoghurt 102, Kéfir~Kefir 113
Bebida vegetal|Plant-based drink|35 4 1.8 1.3 0.5|Soja~Soya 90, Avena~Oat 76, Almendra~Almond 233
Queso fresco|Fresh cheese|120 3.5 12 6.5|Burgos~Burgos cheese 69, Cottage~Cottage cheese 122, Requesón~Ricotta 88
Queso curado|Cured cheese|405 1 26 33|Manchego~Manchego 101, Parmesano~Parmesan 101, Emmental~Emmental 107
Proteína vegetal|Plant protein|150 6 18 7 2|Tofu~Tofu 120, Tempeh~Tempeh 78, Seitán~Seitan 107
Frutos secos|Nuts|600 12 18 53 8.5|Almendras~Almonds 104, Nueces~Walnuts 92, Pistachos~Pistachios 107
Semillas|Seeds|540 9 20 43 19|Chía~Chia 111, Lino~Flaxseed 101, Sésamo~Sesame 94
Crema de frutos secos|Nut butter|605 12 23 52 8|Cacahuete~Peanut 101, Almendra~Almond 99, Tahini~Tahini 102
Aceite|Oil|884 0 0 100|Oliva~Olive 100, Girasol~Sunflower 100, Mantequilla~Butter 119
Grasa para untar|Spreadable fat|160 6 2 14 5|Aguacate~Avocado 100, Guacamole~Guacamole 102, Hummus~Hummus 68
Dulce ocasional|Occasional sweet|480 60 7 23 4|Chocolate negro~Dark chocolate 83, Galletas~Biscuits 109, Helado~Ice cream 232
Endulzante|Sweetener|330 82 0.2 0.1|Miel~Honey 109, Azúcar~Sugar 83, Agave~Agave 106
Salsa ligera|Light sauce|75 8 2 3.5 1.2|Tomate frito~Tomato sauce 96, Mostaza~Mustard 114, Salsa de soja~Soy sauce 125
Zumo|Juice|46 10.8 0.4 0.1 0.2|Naranja~Orange 102, Manzana~Apple 100
`

export const SUPPLEMENT = `
Proteína de suero, vainilla|Whey protein, vanilla|390 7 78 6|S30
Proteína de suero, chocolate|Whey protein, chocolate|386 8 76 5.8 2|S30
Proteína de suero, fresa|Whey protein, strawberry|388 7.5 77 5.8|S30
Proteína de suero, sin sabor|Whey protein, unflavoured|400 6 81 6|S30
Aislado de suero, vainilla|Whey isolate, vanilla|368 2 88 1|S30
Aislado de suero, chocolate|Whey isolate, chocolate|365 3 86 1.2 1.5|S30
Aislado de suero, sin sabor|Whey isolate, unflavoured|370 1.5 90 0.8|S30
Proteína hidrolizada|Hydrolysed whey|372 3 86 1.5|S30
Caseína micelar, vainilla|Micellar casein, vanilla|362 5 82 1.5|S30
Caseína micelar, chocolate|Micellar casein, chocolate|360 6 79 2 2.5|S30
Proteína de guisante|Pea protein|390 4 80 6 3|S30
Proteína de soja aislada|Soya isolate|380 3 86 2.5 1|S30
Proteína de arroz|Rice protein|385 7 80 3.5 3|S30
Proteína vegana, cacao|Vegan protein, cocoa|378 8 72 6 6|S30
Proteína vegana, vainilla|Vegan protein, vanilla|380 6 75 6 4|S30
Proteína de huevo|Egg white protein|375 6 82 0.5|S30
Proteína de ternera|Beef protein|370 2 88 1|S30
Ganador de peso, chocolate|Mass gainer, chocolate|382 72 18 2.5 2|S50
Ganador de peso, vainilla|Mass gainer, vanilla|383 73 18 2.2 1|S50
Creatina monohidrato|Creatine monohydrate|0 0 0 0|K5
Creatina con glucosa|Creatine with glucose|340 85 0 0|S20
Maltodextrina|Maltodextrin|380 95 0 0|S40
Dextrosa|Dextrose|365 91 0 0|S40
Amilopectina|Amylopectin|375 93 0.2 0.1|S40
Ciclodextrina|Cyclic dextrin|385 96 0 0|S40
Palatinosa|Isomaltulose|396 99 0 0|S40
Harina de avena, chocolate|Oat flour, chocolate|370 60 13 6.5 9|S50
Harina de avena, sin sabor|Oat flour, unflavoured|372 59 13.5 7 10|S50
BCAA 2:1:1|BCAA 2:1:1|380 0 95 0|S10
BCAA, limón|BCAA, lemon|340 4 80 0|S10
EAA, frutos rojos|EAA, berries|345 5 81 0|S12
Glutamina|Glutamine|400 0 100 0|K5
Citrulina malato|Citrulline malate|300 0 55 0|K5
Beta-alanina|Beta-alanine|390 0 98 0|K4
Colágeno hidrolizado|Hydrolysed collagen|360 0 90 0|S10
Colágeno con magnesio|Collagen with magnesium|335 2 82 0|S12
Preentreno, frutos rojos|Pre-workout, berries|180 30 15 0|S10
Gel energético|Energy gel|265 66 0 0|U40
Gel energético con cafeína|Energy gel with caffeine|262 65 0.2 0|U40
Bebida isotónica en polvo|Isotonic powder|370 91 0 0|S30
Bebida isotónica|Isotonic drink|24 6 0 0|L500
Sales de hidratación|Hydration salts|20 5 0 0|U4
Recuperador, chocolate|Recovery drink, chocolate|375 62 27 2 1.5|S50
Recuperador, vainilla|Recovery drink, vanilla|376 63 27 1.8 0.5|S50
Barrita proteica, cacao|Protein bar, cocoa|365 32 33 12 8|U55
Barrita proteica, coco|Protein bar, coconut|372 33 32 13 7|U55
Barrita proteica, galleta|Protein bar, cookie|370 34 32 12.5 6|U55
Barrita energética de avena|Oat energy bar|410 62 8 13 6|U45
Barrita de dátil y almendra|Date and almond bar|395 52 9 17 7|U40
Batido proteico listo para beber|Ready-to-drink protein shake|58 4 9.5 0.5|U330
Crema proteica de cacao|Protein cocoa spread|520 34 21 35 4|C20
Omega 3 en cápsulas|Omega 3 capsules|820 0 15 85|U1
Aceite MCT|MCT oil|830 0 0 95|C14
Multivitamínico|Multivitamin|150 30 2 2|U1.5
Vitamina D3 en gotas|Vitamin D3 drops|880 0 0 99|U0.1
Magnesio en polvo|Magnesium powder|60 12 0 0|K4
Cafeína en comprimidos|Caffeine tablets|120 28 0 0.5|U0.5
Psyllium|Psyllium husk|200 2 2 1 85|C5
Levadura nutricional|Nutritional yeast|345 20 50 5 22|C5
Levadura de cerveza|Brewer’s yeast|325 18 48 4 27|C8
Espirulina|Spirulina|290 18 57 7.7 3.6|K3
`
