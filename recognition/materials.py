"""What boards, pieces and tables are made of, as Blender's shaders."""

import colorsys
import re
from pathlib import Path

import bpy

# As scene.mjs draws the stencils: pieces in each row, and how much of a tile a piece takes.
COLUMNS = 4
ROOM_AROUND = 1.05
SHINE = {"wood": (0.3, 0.8), "varnish": (0.08, 0.35), "plastic": (0.15, 0.5), "cloth": (0.75, 1.0)}


def linear(colour):
    """From CSS `hsl()`, or its three numbers, to the light that a shader counts with."""
    numbers = re.findall(r"-?[\d.]+(?:e-?\d+)?", colour) if isinstance(colour, str) else colour
    hue, saturation, light = [float(number) for number in numbers[:3]]
    tones = colorsys.hls_to_rgb(hue / 360 % 1, min(1, max(0, light / 100)), min(1, max(0, saturation / 100)))
    return [*[tone / 12.92 if tone < 0.04 else ((tone + 0.055) / 1.055) ** 2.4 for tone in tones], 1]


class Shader:
    """Adds nodes to a material: `shader("Math", a, b, operation="ADD")` returns what comes out first."""

    def __init__(self, name):
        self.material = bpy.data.materials.new(name)
        self.material.use_nodes = True
        self.tree = self.material.node_tree
        self.tree.nodes.clear()

    def node(self, kind, *values, **settings):
        node = self.tree.nodes.new(f"ShaderNode{kind}")
        inputs = {}
        for name, value in settings.items():
            if name[0].isupper():
                inputs[name.replace("_", " ")] = value
            else:
                setattr(node, name, value)
        for name, value in [*enumerate(values), *inputs.items()]:
            socket = node.inputs[name]
            if isinstance(value, bpy.types.NodeSocket):
                self.tree.links.new(value, socket)
            elif value is not None:
                socket.default_value = value
        return node

    def __call__(self, kind, *values, **settings):
        return self.node(kind, *values, **settings).outputs[0]

    def picture(self, path, place, is_stencil, extension="EXTEND"):
        image = bpy.data.images.load(str(path), check_existing=True)
        image.colorspace_settings.name = "Non-Color" if is_stencil else "sRGB"
        return self("TexImage", place, image=image, extension=extension)

    def mix(self, share, one, other, way="MIX"):
        return self("MixRGB", share, one, other, blend_type=way)

    def finish(self, colour, shine, height=None, depth=0.0, coat=0.0):
        settings = {"Normal": self("Bump", 1.0, 1.0, height, Distance=depth)} if height else {}
        surface = self("BsdfPrincipled", Base_Color=colour, Roughness=shine, Clearcoat=coat, **settings)
        self.node("OutputMaterial", surface)
        return self.material

    def grain(self, place, chance):
        """Of wood, from dark to bright."""
        along = [chance.uniform(0.1, 0.4), chance.uniform(1.5, 5), chance.uniform(1.5, 5)]
        stretched = self("Mapping", place, Scale=along if chance.random() < 0.5 else along[::-1])
        rings = self("TexWave", stretched, Scale=chance.uniform(0.3, 1.5), Distortion=chance.uniform(3, 14), Detail=3.0)
        fibres = self("TexNoise", stretched, Scale=chance.uniform(5, 15), Detail=4.0)
        return self.mix(chance.uniform(0.2, 0.8), rings, fibres)


def flat(colour, shine=0.6):
    shader = Shader("flat")
    return shader.finish(linear(colour), shine)


def board_material(look, stencil, chance):
    shader = Shader("board")
    place = shader.node("TexCoord").outputs["Object"]
    width, height = 8 + 2 * look["margin"], (9 + 2 * look["margin"]) * look["ratio"]
    drawn = shader.picture(stencil, shader("Mapping", place, (0.5, 0.5, 0), Scale=(1 / width, 1 / height, 1)), True)
    ground = shader.mix(shader.grain(place, chance), linear(look["ground"]), linear(look["groundEnd"]))
    if look["grain"] > 0.12:
        ground = shader.mix(look["grain"], ground, shader.grain(place, chance), "SOFT_LIGHT")
    # The ink of old boards is worn where pieces are pushed.
    worn = shader("TexNoise", place, Scale=chance.uniform(0.5, 6), Detail=5.0)
    kept = shader("MapRange", worn, 0.25, chance.choice([0.26, 0.3, 0.55]), chance.uniform(0.4, 1), 1.0)
    share = shader("Math", drawn, kept, operation="MULTIPLY")
    colour = shader.mix(share, ground, linear(look["ink"]))
    kind = "cloth" if look["folds"] else chance.choice(["wood", "varnish", "plastic"])
    depth = chance.choice([0, 0, 0.02]) if look["grain"] > 0.12 else 0
    cut = shader("Math", 1.0, drawn, operation="SUBTRACT")
    return shader.finish(colour, chance.uniform(*SHINE[kind]), cut, depth)


def piece_material(look, stencil, chance):
    """One for all pieces: their objects' colours hold the place on the stencil and the side."""
    pieces = look["pieces"]
    shader = Shader("piece")
    place = shader.node("TexCoord").outputs["Object"]
    told = shader.node("ObjectInfo")
    tile = shader.node("SeparateXYZ", told.outputs["Color"])
    size = 1 / (2 * COLUMNS * ROOM_AROUND * pieces["radius"] * pieces["bevel"])
    spread = shader("VectorMath", place, (size, size, 0), told.outputs["Color"], operation="MULTIPLY_ADD")
    drawn = shader.picture(stencil, spread, True)
    up = shader.node("SeparateXYZ", shader.node("NewGeometry").outputs["True Normal"]).outputs[2]
    written = shader("Math", drawn, shader("Math", up, 0.6, operation="GREATER_THAN"), operation="MULTIPLY")
    own = shader("VectorMath", place, shader("Math", told.outputs["Random"], 90.0, operation="MULTIPLY"), operation="ADD")
    side = tile.outputs[2]
    sides = [pieces["red"], pieces["black"]]
    face = shader.mix(side, *[linear(one["face"]) for one in sides])
    if pieces["grain"] > 0:
        face = shader.mix(pieces["grain"], face, shader.grain(own, chance), "SOFT_LIGHT")
    # No two pieces are equally bright, and all are dirty.
    unlike = shader("MapRange", told.outputs["Random"], 0.0, 1.0, chance.uniform(0.7, 1), 1.0)
    face = shader.mix(1.0, face, unlike, "MULTIPLY")
    dirt = shader("TexNoise", own, Scale=chance.uniform(1, 12), Detail=5.0)
    face = shader.mix(shader("MapRange", dirt, 0.5, 0.8, 0.0, chance.uniform(0, 0.6)), face, (0.08, 0.05, 0.03, 1))
    kept = shader("MapRange", dirt, 0.3, chance.choice([0.31, 0.35, 0.6]), chance.uniform(0.3, 1), 1.0)
    ink = shader.mix(side, *[linear(one["ink"]) for one in sides])
    colour = shader.mix(shader("Math", written, kept, operation="MULTIPLY"), face, ink)
    is_cut = pieces["relief"] > 0
    kind = chance.choice(["wood", "varnish"] if pieces["grain"] > 0 else ["plastic", "varnish"])
    height = shader("Math", 1.0, written, operation="SUBTRACT")
    depth = chance.uniform(0.02, 0.09) if is_cut else 0
    return shader.finish(colour, chance.uniform(*SHINE[kind]), height, depth, chance.choice([0, 0, 0.5]))


def photographs():
    """Of anything, to lie on tables and hang in rooms: Debian's backgrounds for the desktop."""
    return sorted(Path("/usr/share/backgrounds").rglob("*.jpg"))


def table_material(chance):
    shader = Shader("table")
    place = shader.node("TexCoord").outputs["Object"]
    tone = [chance.choice([chance.uniform(12, 45), chance.uniform(0, 360)]), chance.uniform(0, 60), chance.uniform(8, 92)]
    other = [tone[0], tone[1], tone[2] * chance.uniform(0.3, 1)]
    kind = chance.choice(["wood", "wood", "plain", "checks", "bricks", "photograph"])
    if kind == "photograph" and photographs():
        size = chance.uniform(0.02, 0.15)
        turned = shader("Mapping", place, Rotation=(0, 0, chance.uniform(0, 7)), Scale=(size, size * 1.6, 1))
        colour = shader.picture(chance.choice(photographs()), turned, False, "REPEAT")
    elif kind == "checks":
        colour = shader("TexChecker", place, linear(tone), linear(other), chance.uniform(0.2, 3))
    elif kind == "bricks":
        size = chance.uniform(0.1, 1)
        colour = shader("TexBrick", place, linear(tone), linear(tone), linear(other), size, chance.uniform(0.01, 0.05))
    elif kind == "wood":
        wide = shader("Mapping", place, Scale=[chance.uniform(0.2, 1)] * 3)
        colour = shader.mix(shader.grain(wide, chance), linear(tone), linear(other))
    else:
        colour = linear(tone)
    return shader.finish(colour, chance.uniform(0.15, 0.9))
